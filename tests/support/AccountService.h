// The maker's account service, with one user: Ann#0042. It keeps the rules of the real one. Whoever signs in must finish
// what was begun with the same provider, every other call needs the token that this gives, and statements are truly signed.
#pragma once
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>

#include "support/LocalServer.h"

namespace Vantrel::Testing {

using Json = nlohmann::ordered_json;

class AccountService {
public:
    AccountService();
    ~AccountService();

    std::string keyX, keyY;  // what its signatures are held against, as URL-safe Base64

    // Serves the paths under /user and /users. The page that signs in, which a browser would show, holds nothing but the
    // link back into the program.
    Answer Find(const Request& request);
    Json Profile() const;
    // Whether a server has been handed what this service gave the user for it.
    bool HasSigned(const std::string& statement, const std::string& signature) const;

private:
    Answer SignIn(const std::string& provider, const Request& request);
    Answer Sign(const std::string& target, const Request& request);

    mutable std::mutex mutex_;
    Json profile_;
    std::string token_;
    int signIns_ = 0;
    std::map<std::string, std::string> begun_;   // by the code: the provider and its challenge
    std::map<std::string, std::string> signed_;  // statements by their signatures
    void* key_;
};

}  // namespace Vantrel::Testing
