// The requests to a server, except for signing in and for checking links. How they are sent is in CustomServerClient.cpp.
#include "AppData/UserState.h"
#include "Clients/CustomServerClient.h"
#include "Clients/ServiceClient.h"
#include "I18n/Clients.h"
#include "Internationalization/ForKind.h"
#include "Resources/ResourceClient.h"
#include "base/Limits.h"

namespace Vantrel::Clients {

namespace Hrq = Web::Hrq;
using namespace Core::Server;
using Core::ItemType, Web::HttpRequest, Web::WebUtils::TaskTexts;

static const auto& Texts = I18n::Clients.CustomServer;

// ---- The server and its items ----

// The texts for a task on a kind of items, with the title that they show: TEXTS(kind, Community.Info, title).
#define TEXTS(kind, Name, title) TextsOf(I18n::ForKind(kind, Texts, [](auto& texts) { return texts.Name; }), title)

// Servers get the page's cursor, or its number, counted from 0. Messages count pages from 1.
static Queries WithPage(Queries queries, const Page& page) {
    if (page.cursor.IsNull()) queries.Set("page", ToText(page.number));
    else queries.Set("cursor", page.cursor);
    return queries;
}
static String GetTitle(const Page& page) { return ToText(int64_t(page.number) + 1); }

Task<Shared<ServerInfo>> CustomServerClient::GetServerInfo(Config config) {
    return Ask<ServerInfo>({ServerInfo::GetUrl(), {}, TextsOf(Texts.Server.Info, Title())}, config);
}

Task<Shared<ServerItemInfo>> CustomServerClient::GetInfo(ItemType kind, String type, Config config) {
    Queries queries;
    if (!type.IsNull()) queries.Set("type", type);
    return Ask<ServerItemInfo>({ServerItemInfo::GetUrl(kind), queries, TEXTS(kind, Info, Title())}, config, kind);
}

Task<Shared<ServerItemList>> CustomServerClient::GetList(ItemType kind, Queries queries, Page page, Config config) {
    return Ask<ServerItemList>(
        {ServerItemList::GetUrl(kind), WithPage(queries, page), TEXTS(kind, List, GetTitle(page))}, config, kind);
}

Task<Shared<ServerItemDetails>> CustomServerClient::GetDetails(ItemTarget item, Config config) {
    return Ask<ServerItemDetails>(
        {ServerItemDetails::GetUrl(item.kind, item.name), {}, TEXTS(item.kind, Details, item.title)}, config, item.kind);
}

// ---- Actions and their uploads ----

// Takes each file from the form, or from the repository if the form has only its hash. A file that is wanted several times
// is sent as often, but read once.
static Task<std::vector<Web::FormSection>> GatherFiles(
    ServerFormData data, Array<String> hashes, Web::RequestConfig config) {
    Limits::WantedFiles.Check(hashes.Size());
    std::vector<Web::FormSection> sections;
    for (String hash : hashes) {
        Bytes* file = data.files.Find(hash);
        if (!file) throw Error(Join("File not found: hash=", hash).ToStd());
        if (!*file) *file = co_await ResourceClient::GetRaw({hash, nullptr}, config.progress, config.token);
        sections.push_back({"files", *file, hash.ToStd()});
    }
    co_return sections;
}

template <class T>
Task<Shared<T>> CustomServerClient::PostFiles(Call call, Form data, WantedFiles wanted, Config config) {
    std::vector<Web::FormSection> sections;
    std::exception_ptr failure;
    try {
        sections = co_await GatherFiles(data, wanted.hashes, config);
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    if (failure) {
        co_await Web::WebUtils::Tell(failure, call.texts.error, config);
        std::rethrow_exception(failure);
    }
    auto makeRequest = [=](const String& url) {
        return Hrq::WithHeader(Hrq::PostForm(url, sections), "Vantrel-Upload-Key", wanted.key);
    };
    co_return co_await Send<T>(call, makeRequest, config);
}

Task<Shared<ServerCreateItem::Response>> CustomServerClient::Create(ItemType kind, Form data, Config config) {
    return Post<ServerCreateItem::Response>({ServerCreateItem::GetUrl(kind), {}, TEXTS(kind, Create, Title())},
        ServerCreateItem::Request{data.SerializedValues()}, config);
}
Task<Shared<ServerUploadItem::Response>> CustomServerClient::Upload(
    ItemType kind, Form data, WantedFiles wanted, Config config) {
    return PostFiles<ServerUploadItem::Response>(
        {ServerUploadItem::GetUrl(kind), {}, TEXTS(kind, Create, Title())}, data, wanted, config);
}

Task<Shared<ServerSubmitItemAction::Response>> CustomServerClient::SubmitAction(ItemTarget item, Form data, Config config) {
    return Post<ServerSubmitItemAction::Response>(
        {ServerSubmitItemAction::GetUrl(item.kind, item.name), {}, TEXTS(item.kind, Submit, item.title)},
        ServerSubmitItemAction::Request{data.SerializedValues()}, config);
}
Task<Shared<ServerUploadItemAction::Response>> CustomServerClient::UploadAction(
    ItemTarget item, Form data, WantedFiles wanted, Config config) {
    return PostFiles<ServerUploadItemAction::Response>(
        {ServerUploadItemAction::GetUrl(item.kind, item.name), {}, TEXTS(item.kind, Submit, item.title)}, data, wanted, config);
}

// ---- Community ----

Task<Shared<ServerItemCommunityInfo>> CustomServerClient::GetCommunityInfo(ItemTarget item, Config config) {
    return Ask<ServerItemCommunityInfo>(
        {ServerItemCommunityInfo::GetUrl(item.kind, item.name), {}, TEXTS(item.kind, Community.Info, item.title)}, config);
}
Task<Shared<ServerItemCommunityCommentList>> CustomServerClient::GetCommunityCommentList(
    ItemTarget item, Page page, Config config) {
    return Ask<ServerItemCommunityCommentList>({ServerItemCommunityCommentList::GetUrl(item.kind, item.name),
        WithPage({}, page), TEXTS(item.kind, Community.Comment.List, GetTitle(page))}, config);
}

template <class Action> static String GetCommunityUrl(const ItemTarget& item, const String& comment) {
    return comment.IsNull() ? Action::GetUrl(item.kind, item.name) : Action::GetUrl(item.kind, item.name, comment);
}
Task<Shared<ServerSubmitItemCommunityAction::Response>> CustomServerClient::SubmitCommunityAction(
    ItemTarget item, String comment, Form data, Config config) {
    return Post<ServerSubmitItemCommunityAction::Response>(
        {GetCommunityUrl<ServerSubmitItemCommunityAction>(item, comment), {}, TEXTS(item.kind, Community.Submit, item.title)},
        ServerSubmitItemCommunityAction::Request{data.SerializedValues()}, config);
}
Task<Shared<ServerUploadItemCommunityAction::Response>> CustomServerClient::UploadCommunityAction(
    ItemTarget item, String comment, Form data, WantedFiles wanted, Config config) {
    return PostFiles<ServerUploadItemCommunityAction::Response>(
        {GetCommunityUrl<ServerUploadItemCommunityAction>(item, comment), {}, TEXTS(item.kind, Community.Submit, item.title)},
        data, wanted, config);
}

// ---- Leaderboards ----

Task<Shared<ServerItemLeaderboardDetails>> CustomServerClient::GetLeaderboardDetails(
    ItemTarget item, String leaderboard, Config config) {
    return Ask<ServerItemLeaderboardDetails>(
        {ServerItemLeaderboardDetails::GetUrl(item.kind, item.name, leaderboard), {},
            TEXTS(item.kind, Leaderboard.Details, item.title)}, config);
}
Task<Shared<ServerItemLeaderboardRecordList>> CustomServerClient::GetLeaderboardRecordList(
    ItemTarget item, String leaderboard, Page page, Config config) {
    return Ask<ServerItemLeaderboardRecordList>({ServerItemLeaderboardRecordList::GetUrl(item.kind, item.name, leaderboard),
        WithPage({}, page), TEXTS(item.kind, Leaderboard.Record.List, GetTitle(page))}, config);
}
Task<Shared<ServerItemLeaderboardRecordDetails>> CustomServerClient::GetLeaderboardRecordDetails(
    ItemTarget item, String leaderboard, String record, Config config) {
    return Ask<ServerItemLeaderboardRecordDetails>(
        {ServerItemLeaderboardRecordDetails::GetUrl(item.kind, item.name, leaderboard, record), {},
            TEXTS(item.kind, Leaderboard.Record.Details, item.title)},
        config);
}

// ---- Rooms ----

static bool isPlaceTaken = false;
bool IsInRoom() { return isPlaceTaken; }

// Fails while the user is in a room, or is joining one.
static Task<> RequireNoRoom(Web::RequestConfig config) {
    if (!isPlaceTaken) co_return;
    if (config.router) {
        co_await config.router->ShowErrorCancel(
            []() -> Dep<String> { return Texts.Multiplayer.AlreadyInRoomError.Description; }, config.token);
    }
    throw Error("Already in room");
}

Task<Shared<ServerCreateRoom::Response>> CustomServerClient::CreateRoom(Config config) {
    co_await RequireNoRoom(config);
    co_return co_await Post<ServerCreateRoom::Response>(
        {ServerCreateRoom::GetUrl(), {}, TextsOf(Texts.Multiplayer.CreateRoom, Title())}, ServerCreateRoom::Request(), config);
}

// Takes the place before the request, and gives it back if that fails: the question whether to retry may stay open for
// hours, in which the user may follow an invitation to another room.
using Joined = std::pair<Shared<ServerJoinRoom::Response>, decltype(RoomPlace::place)>;
static Task<Joined> TakePlace(std::function<Task<Shared<ServerJoinRoom::Response>>()> join) {
    co_await RequireNoRoom({});
    isPlaceTaken = true;
    decltype(RoomPlace::place) place(&isPlaceTaken);
    auto answer = co_await join();
    co_return Joined(answer, std::move(place));
}

Task<RoomPlace> CustomServerClient::JoinRoom(String name, String title, String key, Queries queries, Config config) {
    config.progress = {};
    co_await RequireNoRoom(config);
    co_await RequireAccount(Texts.Multiplayer.NotLoggedInError.Description, config);
    auto statement = co_await ServiceClient::AuthenticateMultiplayer(address, name, config);
    auto makeRequest = [=](const String& url) {
        auto hrq = Hrq::WithHeader(Hrq::PostRawJson(url, *statement.data), "Vantrel-Signature", statement.signature);
        return Hrq::WithHeader(hrq, "Vantrel-Room-Key", key);
    };
    Call call{ServerJoinRoom::GetUrl(name), queries, TextsOf(Texts.Multiplayer.JoinRoom, title)};
    auto join = [=, client = Handle(this)] { return client->SendOnce<ServerJoinRoom::Response>(call, makeRequest, config); };
    auto [answer, place] = co_await Web::WebUtils::Retry<Joined>([=] { return TakePlace(join); }, call.texts.error, config);
    if (answer->type != RoomType::Round) throw Error(Join("Invalid room type: type=", ToText(answer->type)).ToStd());
    auto user = AppData::UserState::Profile().Get();
    co_return RoomPlace{std::move(place), user ? user->id : "", address, name, title, answer->url, answer->session};
}

// ---- Results of plays ----

Task<Shared<ServerLevelResultInfo::Response>> CustomServerClient::GetLevelResultInfo(Config config) {
    return Ask<ServerLevelResultInfo::Response>(
        {ServerLevelResultInfo::GetUrl(), {}, TextsOf(Texts.Level.Result.Info, Title())}, config);
}
Task<Shared<ServerSubmitLevelResult::Response>> CustomServerClient::SubmitLevelResult(
    Shared<Core::ReplayItem> replay, Form data, Config config) {
    return Post<ServerSubmitLevelResult::Response>(
        {ServerSubmitLevelResult::GetUrl(), {}, TextsOf(Texts.Level.Result.Submit, Title())},
        ServerSubmitLevelResult::Request{replay, data.SerializedValues()}, config);
}
Task<> CustomServerClient::UploadLevelResult(Shared<Core::ReplayItem> replay, Form data, WantedFiles wanted, Config config) {
    for (auto& hash : replay->GetHashes()) {
        if (!data.files.Has(hash)) data.files.Set(hash, nullptr);
    }
    co_await PostFiles<ServerUploadLevelResult::Response>(
        {ServerUploadLevelResult::GetUrl(), {}, TextsOf(Texts.Level.Result.Submit, Title())}, data, wanted, config);
}

}  // namespace Vantrel::Clients
