// The tabs of a room in which Ann plays with others. The gallery's own server decides what they show.
#include "Browsing/Browsing.h"
#include "Clients/Multiplayer/RoundMultiplayerClient.h"
#include "Json/Json.h"
#include "Settings/SettingsSystem.h"
#include "base/Frame.h"
#include "gallery/Gallery.h"
#include "gallery/SampleServer.h"

namespace Vantrel::Gallery {
namespace {

using Clients::Multiplayer::MultiplayerClientState, Clients::Multiplayer::RoundMultiplayerClient;
using Core::ItemType, Routing::RoomTab, Testing::Json;

// Who is there besides Ann, whose id is 7.
constexpr struct {
    const char *id, *name, *shape, *color, *banner;
} Others[] = {
    {"8", "Ben", "fish", "#2288FF", "none"},
    {"9", "千代", "paw", "#CC3366", "theme-000002"},
    {"10", "Maximiliane von der Wiesen", "heart", "#44AA66", "theme-000003"},
    {"11", "ليلى", "player", "#8E5BD0", "none"},
};

Json MakeUsers(const char* room) {
    auto& account = OpenServer().account;
    Json users = Json::array();
    auto add = [&](const Json& profile) {
        users.push_back(account.SignStatement({{"type", "authenticateMultiplayer"}, {"address", OpenServer().Address()}, {"room", room},
            {"time", Testing::Now()}, {"userProfile", profile}}));
    };
    Json profile = account.Profile();
    add(profile);
    for (auto& [id, name, shape, color, banner] : Others) {
        profile.update({{"id", id}, {"handle", std::to_string(1000 + std::stoi(id))}, {"name", name}, {"avatarForegroundType", shape},
            {"avatarForegroundColor", color}, {"bannerType", banner}});
        add(profile);
    }
    return users;
}

Json MakeStatuses(std::initializer_list<const char*> statuses) {
    Json entries = Json::array();
    for (const char* status : statuses) entries.push_back({{"userId", std::to_string(7 + entries.size())}, {"status", status}});
    return entries;
}

// The beginning of an evening: Ann is master and lead, and nothing has been chosen yet.
Json MakeRoom(const char* name, const Json& forms) {
    return {{"type", "update"}, {"allowOtherServers", false}, {"reportUserOptions", forms}, {"title", "Friday evening"},
        {"status", "selecting"}, {"master", "7"}, {"lead", "7"}, {"options", forms}, {"optionValues", "type=exact"},
        {"level", nullptr}, {"levelOptions", Json::array()}, {"autoExit", "off"}, {"isSuggestionsLocked", false},
        {"suggestions", Json::array()}, {"scoreboardSections", Json::array()}, {"results", Json::array()}, {"users", MakeUsers(name)},
        {"userStatuses", MakeStatuses({"waiting", "waiting", "waiting", "waiting", "waiting"})}};
}

// Changes the room's first state, which can name the levels, and returns the messages that the server sends after it.
using SetUpRoom = std::vector<Json> (*)(Json& room, const std::vector<Json>& levels);

Task<> Enter(Handle<Routing::Route> home, RoomTab tab, SetUpRoom setUpRoom) {
    constexpr const char* Name = "friday";
    SignIn();
    Settings::SettingsSystem::RemoveTip("ServerMultiplayer");
    co_await Frame::Until([] { return !Clients::IsInRoom(); }, home->token);
    auto server = New<Clients::CustomServerClient>(nullptr, OpenServer().Address());
    auto list = co_await server->GetList(ItemType::Level, {}, {}, {.token = home->token});
    auto info = co_await server->GetInfo(ItemType::Level, nullptr, {.token = home->token});
    std::vector<Json> levels;
    for (auto& item : list->items) levels.push_back({{"address", item->Source()}, {"name", item->Name()}});

    auto room = New<RoundMultiplayerClient>(
        server, co_await server->JoinRoom(Name, "Friday evening", nullptr, {}, {.token = home->token}));
    home->router->Deactivate();
    co_await home->router->CurrentTransition();
    home->token.ThrowIfCancelled();
    auto& rooms = OpenServer().rooms;
    rooms.isQuiet = true;
    home->OnUnmount([room, &rooms] {
        room->Leave();
        rooms.isQuiet = false;
    });
    room->Start([] {});
    co_await Frame::Until([room] { return room->State().Get() == MultiplayerClientState::Loading; }, home->token);
    Json state = MakeRoom(Name, Json::parse(Vantrel::Json::Serialize(info->searches)));
    auto messages = setUpRoom(state, levels);
    rooms.Say(state);
    for (auto& event : messages) rooms.Say(event);
    co_await Frame::Until([room] { return room->State().Get() == MultiplayerClientState::Connected; }, home->token);
    co_await room->Open(tab);
}

Page RoomPage(const char* name, RoomTab tab, SetUpRoom setUpRoom) {
    auto open = [] { return Routes::ServerHome(New<Clients::CustomServerClient>(nullptr, String(OpenServer().Address()))); };
    return {name, open, [=](Handle<Routing::Route> home) { return Enter(std::move(home), tab, setUpRoom); }};
}

const Page beginning =
    RoomPage("server-room-new", RoomTab::Play, [](Json&, const std::vector<Json>&) { return std::vector<Json>(); });
const Page choosing = RoomPage("server-room-choosing", RoomTab::Play, [](Json& room, const std::vector<Json>& levels) {
    room["level"] = levels[0];
    room["autoExit"] = "fullCombo";
    return std::vector<Json>();
});
const Page guest = RoomPage("server-room-guest", RoomTab::Play, [](Json& room, const std::vector<Json>& levels) {
    room.update({{"level", levels[1]}, {"master", "10"}, {"lead", "10"}});
    return std::vector<Json>();
});
const Page preparing = RoomPage("server-room-preparing", RoomTab::Play, [](Json& room, const std::vector<Json>& levels) {
    room.update({{"level", levels[2]}, {"status", "preparing"},
        {"userStatuses", MakeStatuses({"waiting", "ready", "ready", "skipped", "waiting"})}});
    return std::vector<Json>();
});
const Page playing = RoomPage("server-room-playing", RoomTab::Play, [](Json& room, const std::vector<Json>& levels) {
    room.update({{"level", levels[3]}, {"status", "playing"},
        {"userStatuses", MakeStatuses({"waiting", "playing", "ready", "waiting", "playing"})}});
    return std::vector<Json>();
});

const Page chat = RoomPage("server-room-chat", RoomTab::Chat, [](Json&, const std::vector<Json>& levels) {
    auto say = [](const char* user, const char* type, const char* words) {
        Json message = {{"type", type}, {"userId", user ? Json(user) : Json()}, {"value", words}};
        return Json{{"type", "addChatMessage"}, {"nonce", 100}, {"message", message}};
    };
    return std::vector<Json>{
        say(nullptr, "text", "Welcome! Be kind, and play what you love. The rules are at https://vantrel.example/rooms"),
        say("8", "quick", "hello"),
        {{"type", "updateLead"}, {"lead", "9"}},
        {{"type", "updateLevel"}, {"level", levels[1]}},
        say("9", "text", "これ、大好きな曲！"),
        say("10", "text", "Wonderful. I have not played this one since last winter, when the snow lay so high that nobody could leave "
                          "the house, and we went through all of it twice."),
        {{"type", "updateStatus"}, {"status", "preparing"}},
        say("7", "quick", "glhf"),
    };
});

const Page suggestions =
    RoomPage("server-room-suggestions", RoomTab::Suggestions, [](Json& room, const std::vector<Json>& levels) {
    for (int i = 0; i < 4; ++i) {
        room["suggestions"].push_back({{"userId", std::to_string(7 + i % 3)}, {"level", levels[static_cast<size_t>(i)]}});
    }
    room["suggestions"][1]["level"]["name"] = "gone";
    return std::vector<Json>();
});

const Page scoreboard =
    RoomPage("server-room-scoreboard", RoomTab::Scoreboard, [](Json& room, const std::vector<Json>& levels) {
    room.update({{"level", levels[3]}, {"status", "playing"},
        {"userStatuses", MakeStatuses({"waiting", "playing", "ready", "waiting", "playing"})},
        {"scoreboardDescription", "Best of three.\nWhoever loses brings the cake."}});
    Json scores = Json::array();
    for (const char* user : {"10", "7", "9", "8", "11"})
        scores.push_back({{"userId", user}, {"value", std::to_string(987'654 - 12'345 * scores.size())}});
    room["scoreboardSections"] = {{{"title", "This round"}, {"icon", "trophy"}, {"scores", scores}},
        {{"title", "All evening"}, {"scores", {{{"userId", "8"}, {"value", "2 rounds won"}}, {{"userId", "7"}, {"value", "1 round won"}}}}}};
    room["results"] = {{{"userId", "7"}, {"result", {{"grade", "pass"}, {"arcadeScore", 975'309}, {"accuracyScore", 950'000}, {"combo", 180},
        {"perfect", 190}, {"great", 8}, {"good", 1}, {"miss", 1}, {"totalCount", 200}}}}};
    return std::vector<Json>();
});

const Page players = RoomPage("server-room-players", RoomTab::Room, [](Json& room, const std::vector<Json>&) {
    room["lead"] = "10";
    return std::vector<Json>();
});
const Page options = RoomPage("server-room-options", RoomTab::Room, [](Json& room, const std::vector<Json>&) {
    room["optionValues"] = "type=advanced&title=lantern&maxRating=12.5&tags=%23POP%2C%23FOLK&hasPreview=1&sort=easiest";
    return std::vector<Json>();
});

}  // namespace
}  // namespace Vantrel::Gallery
