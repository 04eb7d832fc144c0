// A server on the web, by its address. Every request carries the languages in which the user wants to read, the options that
// the user has chosen for this server, and the session if there is one. If the server requires a sign-in, the user is asked
// to sign in, and the request is sent again.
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

// Whether the user is in a room, or is joining one. Only one at a time is possible.
bool IsInRoom();

// The user's place in a room, and the data for connecting to it. As long as this lives, no other room can be created or
// joined.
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
    // Without a title, the last part of the address is used.
    CustomServerClient(String title, String serverAddress);
    const String address;

    Shared<Core::VL> GetVL() const override { return vl_; }
    Core::RL ToRL(const Core::Vrl& vrl) const override;
    // The address for a request, with the languages and options that the user has chosen for this server.
    String GetUrl(const String& path, const Queries& queries) const;

    // ---- Signing in to the server ----

    bool IsAuthenticated() const;
    // With a router, the first sign-in ends with the question whether to sign in automatically from then on.
    Task<> Login(Config config);
    void Logout();

    // ---- Checks whether an address belongs to a server at all, for links ----
    // These show nothing to the user. An error also counts as a yes if it comes with the header "Vantrel-Version".

    Task<bool> CheckServerInfo(CancellationToken token);
    Task<bool> CheckInfo(Core::ItemType kind, String type, CancellationToken token);
    Task<bool> CheckList(Core::ItemType kind, Queries queries, int32_t page, CancellationToken token);
    Task<bool> CheckDetails(Core::ItemType kind, String name, CancellationToken token);

    // ---- Playing together ----

    Task<Shared<Core::Server::ServerCreateRoom::Response>> CreateRoom(Config config);
    // `key` belongs to a room that the user has created; null for all others.
    Task<RoomPlace> JoinRoom(String name, String title, String key, Queries queries, Config config);

    // ---- Submitting the result of a play ----
    // Two steps, as with all actions. The server may ask for any file of the replay and of its level.

    Task<Shared<Core::Server::ServerLevelResultInfo::Response>> GetLevelResultInfo(Config config);
    Task<Shared<Core::Server::ServerSubmitLevelResult::Response>> SubmitLevelResult(
        Shared<Core::ReplayItem> replay, Form data, Config config);
    Task<> UploadLevelResult(Shared<Core::ReplayItem> replay, Form data, WantedFiles wanted, Config config);

    // ---- Calls that every source may support ----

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
    // What to request, and the texts that describe it.
    struct Call {
        String path;
        Queries queries;
        Web::WebUtils::TaskTexts texts;
    };
    // Builds the request for a full address; called anew for each attempt.
    using MakeRequest = std::function<Web::HttpRequest(const String& url)>;

    // `kind` is the ItemType for answers that do not say which kind of items they hold.
    template <class T> Task<Shared<T>> Send(Call call, MakeRequest makeRequest, Config config, auto... kind) {
        auto attempt = [=, client = Handle(this)] {
            return client->template SendOnce<T>(call, makeRequest, config, kind...);
        };
        return Web::WebUtils::Retry<Shared<T>>(attempt, call.texts.error, config);
    }
    template <class T> Task<Shared<T>> SendOnce(Call call, MakeRequest makeRequest, Config config, auto... kind) {
        co_return Web::Hrq::Json<T>(co_await Exchange(call, makeRequest, config), kind...);
    }
    // These two do not report progress: their answers are small.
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

    Task<Web::HttpRequest> Exchange(Call call, MakeRequest makeRequest, Config config);

    Task<> LoginAutomatically(Config config);
    // Returns whether the user is signed in afterwards.
    Task<bool> LoginOnce(std::function<Task<bool>()> askUser, Config config);
    static Task<bool> OfferToSignIn(Config config);
    static Task<bool> AskToSignIn(I18n::FormatText<1> question, Config config);
    // Offers to sign in if nobody is signed in to an account, and fails if that is still so afterwards.
    static Task<> RequireAccount(I18n::PlainText message, Config config);

    Shared<Core::VL> vl_;
};

}  // namespace Vantrel::Clients
