// A stand-in for the maker's account service, with a few users, the first of whom is Ann#0042. It enforces the rules of the
// real one: a sign-in must end with the provider with which it began, calls for an account need the token from the sign-in,
// and statements have valid signatures.
#pragma once
#include <filesystem>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>

#include "support/LocalServer.h"

namespace Vantrel::Testing {

using Json = nlohmann::ordered_json;

// A web page with a heading and links (address, label). `between` is HTML that goes between the heading and the links.
std::string MakePage(const std::string& title, const std::vector<std::pair<std::string, std::string>>& links,
    const std::string& between = "");

class AccountService {
public:
    AccountService();
    ~AccountService();

    std::string keyX, keyY;  // the public key for its signatures, as URL-safe Base64

    // Loads the key, the profiles and the tokens from this file, and saves later changes there.
    void KeepIn(const std::filesystem::path& file);
    // Uses the key of the service that keeps its accounts in this file. That service may also start later.
    void UseKeyOf(const std::filesystem::path& file);

    // Serves the paths under /user and /users.
    Answer AnswerTo(const Request& request);
    // Returns the first link on the sign-in page, which leads back into the program.
    static std::string LinkOn(const std::string& page);

    // Signs in a user without a browser, and returns the answer: {"token":...,"userInfo":...}.
    Json SignIn(const std::string& handle = "0042");
    Json Profile(const std::string& handle = "0042") const;
    // Signs any statement. Members of a room receive it in this form: {"authentication":...,"signature":...}.
    Json SignStatement(const Json& statement);
    // Whether this service, or one with the same key, has signed the statement.
    bool HasSigned(const std::string& statement, const std::string& signature) const;

private:
    struct StartedSignIn {
        std::string provider, challenge, handle;
    };
    std::string BeginSignIn(const std::string& provider, const Request& request);
    Answer FinishSignIn(const std::string& provider, const Request& request);
    std::string FindOrAdd(const std::string& name);  // returns the handle
    void AddUser(const std::string& id, const std::string& handle, const std::string& name, const char* shape, const char* color);
    void UpdatePublicKey();
    void Save() const;
    Json GiveToken(const std::string& handle);
    Answer Sign(const std::string& target, const Request& request, const Json& profile);
    std::string Sign(const std::string& statement);

    mutable std::mutex mutex_;
    std::map<std::string, Json> profiles_;                 // by handle
    std::map<std::string, std::string> tokens_;            // handles, by token
    std::map<std::string, StartedSignIn> startedSignIns_;  // by code
    int codeCount_ = 0, signInCount_ = 0;
    int lastHandle_ = 44;  // handles are never reused, not even after their user is deleted
    void* key_ = nullptr;
    std::filesystem::path file_;
};

}  // namespace Vantrel::Testing
