// A game server, as players add it to the program, on top of LocalServer. It also stands in for the maker's hosts. It serves
// the content of a package file, and what no package can hold: pages of long lists, searches, sessions, forms with their
// uploads, comments, leaderboards, results and rooms.
//
//     ContentServer server;              // a few items; or Content::FromPackage(file)
//     server.guarded = {"posts"};        // only for those who have signed in
//     server.ServeNext("/vantrel/levels/list", {500, R"({"message":"Full"})"});
//     server.TakeLines();                // the requests since the last call
#pragma once
#include <set>

#include "support/AccountService.h"
#include "support/Members.h"
#include "support/RoomServer.h"

namespace Vantrel::Testing {

class ContentServer : public LocalServer {
public:
    // Makes this server the source of all items, unless `keepsSources` is set.
    explicit ContentServer(Content content = Content::Sample(), Port port = 0, bool keepsSources = false,
        Door door = Door::Open);
    ~ContentServer();

    // Lists have pages of 20 entries. Lists of these kinds, which may include "comments" and "records", have cursors instead
    // of a page count.
    std::set<std::string> endless;
    std::set<std::string> guarded;
    // If set, items come with forms to like, report or delete them, and only signed-in members may submit anything.
    // Otherwise documents are served as they are.
    bool hasMembers = false;

    AccountService account;                     // served at the same address
    const AccountService* accounts = &account;  // whose signatures this server accepts
    void EndSessions();                         // clients learn of it only when a request is refused

    RoomServer rooms;

    // Loads the accounts and the members' contributions from this folder, and saves later changes there.
    void KeepIn(const std::filesystem::path& folder);

private:
    Answer AnswerTo(const Request& request);
    Answer Get(const Visit& visit);
    Answer SignIn(const Request& request);
    Answer ServeWelcomePage(const Request& request);
    Answer LeadIntoProgram(const Request& request);
    Answer EnterRoom(const Visit& visit);
    void OfferSearches(Json& list, const std::string& kind) const;
    void FillSections(Json& document) const;
    void CutPage(Json& document, const std::string& kind, const Request& request) const;

    std::mutex mutex_;
    Content content_;
    Members members_{content_};
    std::map<std::string, Json> sessions_;  // profiles of the signed-in users, by session
    int signInCount_ = 0;
    bool hasShownPosts_ = false;
};

}  // namespace Vantrel::Testing
