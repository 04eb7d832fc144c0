// A server with items, as players add them, on top of LocalServer; it plays the maker's hosts too. What it serves is what a
// package file holds. Beside that it has what no package has: pages of long lists, searches, sessions, forms with their
// uploads, comments, leaderboards, results and rooms.
//
//     ContentServer server;              // a few items; or Content::FromPackage(file)
//     server.guarded = {"posts"};        // only for those who have signed in
//     server.ServeNext("/vantrel/levels/list", {500, R"({"message":"Full"})"});
//     server.TakeLines();                // what has been asked for
#pragma once
#include <set>

#include "support/AccountService.h"
#include "support/Members.h"
#include "support/RoomServer.h"

namespace Vantrel::Testing {

class ContentServer : public LocalServer {
public:
    // Items name this server as their source, unless they are to keep what they name.
    explicit ContentServer(Content content = Content::Sample(), Port port = 0, bool keepsSources = false,
        Door door = Door::Open);
    ~ContentServer();

    // Lists have pages of 20. Those of these kinds, "comments" and "records" among them, give cursors and no length.
    std::set<std::string> endless;
    std::set<std::string> guarded;
    // Items offer what members may do with them, and only members may do it. Otherwise documents are given as they came.
    bool hasMembers = false;

    AccountService account;                     // has the same address
    const AccountService* accounts = &account;  // whose statements count here
    void EndSessions();                         // without telling anybody

    RoomServer rooms;

    // Accounts and what members leave outlive the program in this folder.
    void KeepIn(const std::filesystem::path& folder);

private:
    Answer Find(const Request& request);
    Answer Get(const Visit& visit);
    Answer SignIn(const Request& request);
    Answer OpenDoor(const Request& request);
    Answer LeadIntoProgram(const Request& request);
    Answer EnterRoom(const Visit& visit);
    void OfferSearches(Json& list, const std::string& kind) const;
    void FillSections(Json& document) const;
    void CutPage(Json& document, const std::string& kind, const Request& request) const;

    std::mutex mutex_;
    Content content_;
    Members members_{content_};
    std::map<std::string, Json> sessions_;  // the profiles of who has signed in
    int signIns_ = 0;
    bool hasShownPosts_ = false;
};

}  // namespace Vantrel::Testing
