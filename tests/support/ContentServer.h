// A server with items, as players add them, on top of LocalServer. What it serves is what a package file holds: each
// document and resource under the path that the client asks for. Signing in, forms, comments, leaderboards and rooms have
// short fixed answers, so that every screen finds something.
#pragma once
#include <map>
#include <set>
#include <string>

#include "support/AccountService.h"

namespace Vantrel::Testing {

struct Content {
    std::map<std::string, std::string> entries;  // by path, without the leading "/"

    static Content FromPackage(const std::string& file);
    // One item of each kind that can be stored, with resources of a few bytes.
    static Content Sample();

    // Gives the reference, {"hash":...,"url":...}.
    Json AddResource(const std::string& bytes);
    // `kind` is the path's word, such as "levels". The item joins the kind's list and gets its details.
    void AddItem(const std::string& kind, const Json& item, const std::string& description = "");
    // The smallest complete item, with whatever it contains.
    Json MakeItem(const std::string& kind, const std::string& name);
};

class ContentServer : public LocalServer {
public:
    explicit ContentServer(Content content = Content::Sample(), int port = 0);

    // Lists have pages of 20 items; such a kind's list says nothing of its length and gives cursors instead.
    std::set<std::string> endless;
    // Kinds that are served only to those who have signed in.
    std::set<std::string> guarded;

    AccountService account;  // has the same address

private:
    Answer Find(const Request& request);
    Answer FindList(const std::string& kind, const Request& request) const;

    std::map<std::string, std::string> entries_;
};

}  // namespace Vantrel::Testing
