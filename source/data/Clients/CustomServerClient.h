// A server on the web that the user has added, by its address. Every request carries the languages in which the user wants
// to read, what the user has chosen on the server's own settings, and the session when there is one. Where the server wants
// to know who asks, the user is offered to sign in, and the request goes out again.
//
//     auto client = New<CustomServerClient>(nullptr, "https://example.org");
//     auto levels = co_await client->GetList(ItemType::Level, {{"keywords", "night"}}, {}, config);
//
// Clients of one address share its session and its settings.
#pragma once
#include "Clients/ResourceServerClient.h"
#include "Core/Server/ServerLevelResult.h"
#include "Core/Server/ServerRoom.h"
#include "Web/Hrq.h"

namespace Vantrel::Clients {

// Whether the user is in a room, or on the way into one: then there is no other.
bool IsInRoom();

// The user's place in a room, and what the connection to it is opened with. There is one room at a time: as long as this
// lives, no other can be created or joined.
struct RoomPlace {
    struct Leave {
        void operator()(bool* isTaken) const { *isTaken = false; }
    };
    std::unique_ptr<bool, Leave> place;
    String userId;  // empty for a user without a profile
    String address, room, title;
    String url, session;
};

class CustomServerClient final : public ResourceServerClient {
public:
    // Without a title it is called by the last piece of its address.
    CustomServerClient(String title, String serverAddress);
    const String address;

    Shared<Core::VL> GetVL() const override { return vl_; }
    Core::RL ToRL(const Core::Vrl& vrl) const override;

    // ---- Signing in to the server ----

    bool IsAuthenticated() const;
    // With a router, the first time ends with the question whether to do so without being asked from then on.
    Task<> Login(Config config);
    void Logout();

    // ---- Whether an address leads to a server at all, for links ----
    // These show nothing, and take an answer for a yes also when it is a refusal.

    Task<bool> CheckServerInfo(CancellationToken token);
    Task<bool> CheckInfo(Core::ItemType kind, String type, CancellationToken token);
    Task<bool> CheckList(Core::ItemType kind, Queries queries, int32_t page, CancellationToken token);
    Task<bool> CheckDetails(Core::ItemType kind, String name, CancellationToken token);

    // ---- Playing together ----

    Task<Shared<Core::Server::ServerCreateRoom::Response>> CreateRoom(Config config);
    // The key is that of a room of the user's own, or null.
    Task<RoomPlace> JoinRoom(String name, String title, String key, Queries queries, Config config);

    // ---- Handing in the result of a play ----
    // Two steps, as with all actions; the files of the replay and of its level are the server's for the asking.

    Task<Shared<Core::Server::ServerLevelResultInfo::Response>> GetLevelResultInfo(Config config);
    Task<Shared<Core::Server::ServerSubmitLevelResult::Response>> SubmitLevelResult(
        Shared<Core::ReplayItem> replay, Form data, Config config);
    Task<> UploadLevelResult(Shared<Core::ReplayItem> replay, Form data, WantedFiles wanted, Config config);

    // ---- What every source may offer ----

    Task<Shared<Core::Server::ServerInfo>> GetServerInfo(Config config) override;
    Task<Shared<Core::Server::ServerItemInfo>> GetInfo(Core::ItemType kind, String type, Config config) override;
    Task<Shared<Core::Server::ServerItemList>> GetList(
        Core::ItemType kind, Queries queries, Page page, Config config) override;
    Task<Shared<Core::Server::ServerItemDetails>> GetDetails(ItemTarget item, Config config) override;

    Task<Shared<Core::Server::ServerCreateItem::Response>> Create(Core::ItemType kind, Form data, Config config) override;
    Task<Shared<Core::Server::ServerUploadItem::Response>> Upload(
        Core::ItemType kind, Form data, WantedFiles wanted, Config config) override;
    Task<Shared<Core::Server::ServerSubmitItemAction::Response>> SubmitAction(
        ItemTarget item, Form data, Config config) override;
    Task<Shared<Core::Server::ServerUploadItemAction::Response>> UploadAction(
        ItemTarget item, Form data, WantedFiles wanted, Config config) override;

    Task<Shared<Core::Server::ServerItemCommunityInfo>> GetCommunityInfo(ItemTarget item, Config config) override;
    Task<Shared<Core::Server::ServerItemCommunityCommentList>> GetCommunityCommentList(
        ItemTarget item, Page page, Config config) override;
    Task<Shared<Core::Server::ServerSubmitItemCommunityAction::Response>> SubmitCommunityAction(
        ItemTarget item, String comment, Form data, Config config) override;
    Task<Shared<Core::Server::ServerUploadItemCommunityAction::Response>> UploadCommunityAction(
        ItemTarget item, String comment, Form data, WantedFiles wanted, Config config) override;

    Task<Shared<Core::Server::ServerItemLeaderboardDetails>> GetLeaderboardDetails(
        ItemTarget item, String leaderboard, Config config) override;
    Task<Shared<Core::Server::ServerItemLeaderboardRecordList>> GetLeaderboardRecordList(
        ItemTarget item, String leaderboard, Page page, Config config) override;
    Task<Shared<Core::Server::ServerItemLeaderboardRecordDetails>> GetLeaderboardRecordDetails(
        ItemTarget item, String leaderboard, String record, Config config) override;

private:
    // What is asked for, and the words for it.
    struct Call {
        String path;
        Queries queries;
        Web::WebUtils::TaskTexts texts;
    };
    // Each sending makes its request anew, for the whole address.
    using Make = std::function<Web::HttpRequest(const String& url)>;

    // `kind` is for answers that leave it open of which kind their items are.
    template <class T> Task<Shared<T>> Send(Call call, Make make, Config config, auto... kind) {
        auto attempt = [=, client = Handle(this)] { return client->template SendOnce<T>(call, make, config, kind...); };
        return Web::WebUtils::Retry<Shared<T>>(attempt, call.texts.error, config);
    }
    template <class T> Task<Shared<T>> SendOnce(Call call, Make make, Config config, auto... kind) {
        co_return Web::Hrq::Json<T>(co_await Exchange(call, make, config), kind...);
    }
    // Of these two nobody is shown the progress: their answers are small.
    template <class T> Task<Shared<T>> Ask(Call call, Config config, auto... kind) {
        config.progress = {};
        return Send<T>(call, Web::Hrq::Get, config, kind...);
    }
    template <class T, class Request> Task<Shared<T>> Post(Call call, Request request, Config config) {
        config.progress = {};
        return Send<T>(call, [=](const String& url) { return Web::Hrq::Post(url, request); }, config);
    }
    template <class T> Task<Shared<T>> PostFiles(Call call, Form data, WantedFiles wanted, Config config);
    template <class T> Task<bool> Check(String path, Queries queries, CancellationToken token, auto... kind);

    String GetUrl(const String& path, const Queries& queries) const;
    Task<Web::HttpRequest> Exchange(Call call, Make make, Config config);

    Task<> LoginAutomatically(Config config);
    // Whether the user is signed in then.
    Task<bool> LoginOnce(std::function<Task<bool>()> ask, Config config);
    static Task<bool> OfferToSignIn(Config config);
    static Task<bool> AskToSignIn(I18n::FormatText<1> question, Config config);
    // Fails for a user without an account, who is first offered to sign in to one.
    static Task<> RequireAccount(I18n::PlainText message, Config config);

    Shared<Core::VL> vl_;
};

}  // namespace Vantrel::Clients
