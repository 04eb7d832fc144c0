// The maker's account service, with a few users, of whom Ann#0042 is the first. It keeps the rules of the real one. Whoever
// signs in must finish what was begun with the same provider, every other call needs the token that this gives, and
// statements are truly signed.
#pragma once
#include <filesystem>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>

#include "support/LocalServer.h"

namespace Vantrel::Testing {

using Json = nlohmann::ordered_json;

// A page for browsers: a heading, and links with their words. What stands between them is HTML.
std::string MakePage(const std::string& title, const std::vector<std::pair<std::string, std::string>>& links,
    const std::string& between = "");

std::string ToBase64(const std::string& bytes);

class AccountService {
public:
    AccountService();
    ~AccountService();

    std::string keyX, keyY;  // what its signatures are held against, as URL-safe Base64

    // The key, the profiles and who has signed in outlive the program in this file.
    void KeepIn(const std::filesystem::path& file);
    // Takes over the key of the service that has its accounts in this file, now or later.
    void SignLike(const std::filesystem::path& file);

    // Serves the paths under /user and /users.
    Answer Find(const Request& request);
    // What the first link on the page that signs in leads to: back into the program.
    static std::string LinkOn(const std::string& page);

    // The answer to one who has signed in, without a browser: {"token":...,"userInfo":...}.
    Json SignIn(const std::string& handle = "0042");
    Json Profile(const std::string& handle = "0042") const;
    // Any statement with its signature, as the members of a room get it: {"authentication":...,"signature":...}.
    Json Vouch(const Json& statement);
    // Whether this service, or one with the same key, has signed the statement.
    bool HasSigned(const std::string& statement, const std::string& signature) const;

private:
    struct Begun {
        std::string provider, challenge, handle;
    };
    std::string BeginSignIn(const std::string& provider, const Request& request);
    Answer FinishSignIn(const std::string& provider, const Request& request);
    std::string FindOrAdd(const std::string& name);  // gives the handle
    void AddUser(const std::string& id, const std::string& handle, const std::string& name, const char* shape, const char* color);
    void TakeKey();
    void Save() const;
    Json GiveToken(const std::string& handle);
    Answer Sign(const std::string& target, const Request& request, const Json& profile);
    std::string Sign(const std::string& statement);

    mutable std::mutex mutex_;
    std::map<std::string, Json> profiles_;       // by the handle
    std::map<std::string, std::string> tokens_;  // to the handle
    std::map<std::string, Begun> begun_;         // by the code
    int codes_ = 0, signIns_ = 0;
    int lastHandle_ = 44;  // none is given twice, also when its user has gone
    void* key_ = nullptr;
    std::filesystem::path file_;
};

}  // namespace Vantrel::Testing
