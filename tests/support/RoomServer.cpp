#include "support/RoomServer.h"

#include <algorithm>
#include <random>

#include "crypto/Crypto.h"
#include "support/Content.h"

namespace Vantrel::Testing {

namespace {

constexpr const char* RelaxedName = R"(##LOCALIZE:{"en":"Scores don't count","ja":"得点を数えない"})";
constexpr const char* RelaxedDescription =
    R"(##LOCALIZE:{"en":"You play as always, but no score is written down.","ja":"いつも通りに遊べますが、得点は記録されません。"})";

Json MakeRoom(const std::string& title) {
    return {{"type", "update"}, {"allowOtherServers", true},
        {"reportUserOptions", {{{"type", "report"}, {"title", "#REPORT"}, {"requireConfirmation", true}, {"options", Json::array()}}}},
        {"title", title}, {"status", "selecting"}, {"master", nullptr}, {"lead", nullptr},
        {"options", {{{"type", "room"}, {"title", "#ROOM"}, {"requireConfirmation", false},
            {"options", {{{"type", "toggle"}, {"query", "relaxed"}, {"name", RelaxedName}, {"description", RelaxedDescription},
                {"required", false}, {"def", false}}}}}}},
        {"optionValues", "type=room"}, {"level", nullptr}, {"levelOptions", Json::array()}, {"autoExit", "off"},
        {"isSuggestionsLocked", false}, {"suggestions", Json::array()}, {"scoreboardSections", Json::array()},
        {"results", Json::array()}, {"users", Json::array()}, {"userStatuses", Json::array()}};
}

auto FindBy(Json& list, const char* key, const Json& value) {
    return std::ranges::find_if(list, [&](auto& entry) { return entry[key] == value; });
}
void RemoveBy(Json& list, const char* key, const Json& value) {
    std::erase_if(list.get_ref<Json::array_t&>(), [&](auto& entry) { return entry[key] == value; });
}
void ResetStatuses(Json& state, const std::function<bool(const Json&)>& shouldReset) {
    for (auto& entry : state["userStatuses"]) {
        if (shouldReset(entry["status"])) entry["status"] = "waiting";
    }
}

}  // namespace

// ---- Coming and going ----

Answer RoomServer::Create() {
    std::lock_guard lock(mutex_);
    std::string number;
    do number = std::to_string(++lastNumber_);
    while (rooms_.contains("r" + number));  // Join also makes rooms, for players with an old link
    Room& room = rooms_["r" + number];
    room.state = MakeRoom("#ROOM:#SEPARATOR_SPACE:" + number);
    room.key = "rk" + std::to_string(std::random_device()());
    return {200, Json{{"name", "r" + number}, {"key", room.key}}.dump()};
}

Answer RoomServer::Join(const std::string& name, const Request& request, const std::string& address) {
    std::lock_guard lock(mutex_);
    Room& room = rooms_[name];
    if (room.state.is_null()) room.state = MakeRoom(name);
    std::string session = "rs" + std::to_string(++sessionCount_);
    Json user = {{"authentication", Crypto::ToBase64(request.body)}, {"signature", request.Header("vantrel-signature")}};
    Json statement = Json::parse(request.body), profile = statement["userProfile"];
    std::string fullName = profile["name"].get<std::string>() + "#" + profile["handle"].get<std::string>();
    bool hasKey = !room.key.empty() && request.Header("vantrel-room-key") == room.key;
    players_[session] = {name, profile["id"], fullName, statement["time"], hasKey, hasKey, user};
    return {200, Json{{"url", "ws" + address.substr(4) + "/room"}, {"type", "round"}, {"session", session}}.dump()};
}

bool RoomServer::Player::IsOutdated() const {
    constexpr int64_t Life = 86'000'000;
    return time < Now() - Life;
}

Answer RoomServer::Open(const Request& request) {
    std::lock_guard lock(mutex_);
    std::string session = request.Header("vantrel-room-session");
    if (isStopping_ || !players_.contains(session)) return {401, R"({"message":"Join first"})"};
    Player& player = players_[session];
    if (player.IsOutdated() && !rooms_[player.room].state["users"].empty()) return {401, R"({"message":"Join anew"})"};
    player.isComing = true;
    return SocketLine::Accept(request, [this, session](SocketLine& line) { Serve(session, line); });
}

void RoomServer::Serve(const std::string& session, SocketLine& line) {
    std::unique_lock lock(mutex_);
    Player& player = players_[session];
    if (isStopping_) return;
    if (player.line) {  // the old connection, which has broken unnoticed
        player.line->Hangup();
        player.line = &line;
        TakeUserStatus(rooms_[player.room], player, "waiting");
        SendState(player);
    } else {
        // The player may already be here in another window. Nobody may be in a room twice.
        Dismiss(player.room, [&](auto& other) { return other.id == player.id || other.IsOutdated(); });
        player.line = &line;
        Enter(player);
    }
    player.isComing = false;
    arrival_.notify_all();
    while (true) {
        lock.unlock();
        auto text = line.Receive();
        lock.lock();
        if (!text || player.line != &line) break;
        commands_.push_back(Json::parse(*text));
        if (commands_.back().begin().key() != "type") break;
        if (!isQuiet) Take(player, commands_.back());
    }
    if (player.line == &line) Leave(player);
}

void RoomServer::Dismiss(const std::string& room, const std::function<bool(const Player&)>& isMeant) {
    for (auto& [session, player] : players_) {
        if (!player.IsHere() || player.room != room || !isMeant(player)) continue;
        if (player.line) player.line->Send(SocketLine::Frame(SocketLine::Close, "\x03\xe8"));  // 1000: a normal end
        Leave(player);
    }
}

void RoomServer::Enter(Player& player) {
    Room& room = rooms_[player.room];
    if (!isQuiet) Tell(room, {{"type", "addUser"}, {"user", player.user}}, &player);
    room.state["users"].push_back(player.user);
    room.state["userStatuses"].push_back({{"userId", player.id}, {"status", "waiting"}});
    for (auto [role, isClaimed] : {std::pair("master", player.claimsMaster), std::pair("lead", player.claimsLead)}) {
        if (isClaimed || room.state[role].is_null()) Appoint(room, role, player.id, &player);
    }
    SendState(player);
}
void RoomServer::SendState(const Player& player) const {
    if (!isQuiet && player.line) player.line->Send(SocketLine::Frame(SocketLine::Text, rooms_.at(player.room).state.dump()));
}

void RoomServer::Leave(Player& player) {
    player.line = nullptr;
    player.isPlayedByTest = false;
    Room& room = rooms_[player.room];
    Json& state = room.state;
    player.claimsMaster &= state["master"] == player.id;
    player.claimsLead &= state["lead"] == player.id;
    RemoveBy(state["users"], "authentication", player.user["authentication"]);
    RemoveBy(state["userStatuses"], "userId", player.id);
    RemoveBy(state["results"], "userId", player.id);
    for (auto& section : state["scoreboardSections"]) RemoveBy(section["scores"], "userId", player.id);
    if (isQuiet) return;
    Tell(room, {{"type", "removeUser"}, {"user", player.user}});
    Json next = state["userStatuses"].empty() ? Json() : state["userStatuses"][0]["userId"];
    for (const char* role : {"master", "lead"}) {
        if (state[role] == player.id) Appoint(room, role, next);
    }
}

void RoomServer::Admit(const std::string& name, const Json& profile, const Json& user) {
    std::lock_guard lock(mutex_);
    if (rooms_[name].state.is_null()) rooms_[name].state = MakeRoom(name);
    std::string id = profile["id"], fullName = profile["name"].get<std::string>() + "#" + profile["handle"].get<std::string>();
    Player& player = players_[id] = {.room = name, .id = id, .name = fullName, .time = Now(), .user = user, .isPlayedByTest = true};
    Enter(player);
}
void RoomServer::Do(const std::string& playerId, const Json& command) {
    std::lock_guard lock(mutex_);
    Take(players_.at(playerId), command);
}

void RoomServer::Appoint(Room& room, const std::string& role, const Json& id, const Player* except) {
    room.state[role] = id;
    if (!isQuiet) Tell(room, {{"type", role == "master" ? "updateMaster" : "updateLead"}, {role, id}}, except);
}

void RoomServer::Stop() {
    std::lock_guard lock(mutex_);
    isStopping_ = true;
    for (auto& [session, player] : players_) {
        if (player.line) player.line->Hangup();
    }
}

// ---- Commands of players ----

void RoomServer::Take(Player& player, const Json& command) {
    Room& room = rooms_[player.room];
    Json& state = room.state;
    const std::string type = command["type"];
    if (type == "addChatMessage" && command["message"]["userId"] == player.id) return Tell(room, command);
    if (type == "updateUserStatus") return TakeUserStatus(room, player, command["status"]);
    if (type == "startGameplay" && command["state"] == room.round) return TakeUserStatus(room, player, "playing");
    if (type == "finishGameplay") return Finish(room, player, command);
    if (state["lead"] == player.id && TakeFromLead(room, command)) return;
    if (state["master"] == player.id && TakeFromMaster(room, player, command)) return;
    TakeSuggestion(room, player, command);
}

// Returns whether this was a command for the lead.
bool RoomServer::TakeFromLead(Room& room, const Json& command) {
    Json& state = room.state;
    const std::string type = command["type"];
    if (state["status"] != "selecting") return false;
    if (type == "updateStatus" && command["status"] == "preparing" && !state["level"].is_null()) {
        TakeStatus(room, "preparing");
    } else if (type == "updateLevel") {
        state["level"] = command["level"];
        state["levelOptions"] = Json::array();
        Tell(room, command);
    } else if (type == "updateLevelOption") {
        RemoveBy(state["levelOptions"], "index", command["levelOption"]["index"]);
        state["levelOptions"].push_back(command["levelOption"]);
        Tell(room, command);
    } else if (type == "updateAutoExit") {
        state["autoExit"] = command["autoExit"];
        Tell(room, command);
    } else {
        return false;
    }
    return true;
}

bool RoomServer::TakeFromMaster(Room& room, Player& player, const Json& command) {
    Json& state = room.state;
    const std::string type = command["type"];
    if (type == "updateStatus" && command["status"] != "preparing" && state["status"] != "selecting") {
        if (command["status"] == state["status"]) return true;  // asked for twice
        TakeStatus(room, command["status"]);
    } else if (type == "updateMaster" || type == "updateLead") {
        const char* role = type == "updateMaster" ? "master" : "lead";
        if (FindBy(state["userStatuses"], "userId", command[role]) == state["userStatuses"].end()) return true;
        Appoint(room, role, command[role]);
    } else if (type == "updateOptionValues") {
        state["optionValues"] = command["optionValues"];
        Tell(room, command);
    } else if (type == "resetScoreboard") {
        state["scoreboardSections"] = Json::array();
        Tell(room, {{"type", "updateScoreboardSections"}, {"scoreboardSections", Json::array()}});
    } else if (type == "removeUser" && command["userId"] != player.id) {
        Dismiss(player.room, [&](auto& other) { return command["userId"] == other.id; });
    } else {
        return false;
    }
    return true;
}

bool RoomServer::TakeSuggestion(Room& room, const Player& player, const Json& command) {
    Json& suggestions = room.state["suggestions"];
    const std::string type = command["type"];
    bool isLead = room.state["lead"] == player.id;
    auto find = [&](const char* key) { return std::ranges::find(suggestions, command[key]); };
    if (type == "addSuggestion" && (isLead || !room.state["isSuggestionsLocked"])) {
        Json suggestion = {{"userId", player.id}, {"level", command["level"]}};
        if (std::ranges::find(suggestions, suggestion) != suggestions.end()) return false;
        suggestions.push_back(suggestion);
        Tell(room, {{"type", type}, {"suggestion", suggestion}});
        return true;
    }
    if (type == "removeSuggestion" && find("suggestion") != suggestions.end()) {
        if (!isLead && (command["suggestion"]["userId"] != player.id || room.state["isSuggestionsLocked"])) return false;
        suggestions.erase(find("suggestion"));
    } else if (type == "swapSuggestions" && isLead && find("suggestionA") != suggestions.end() &&
               find("suggestionB") != suggestions.end()) {
        std::swap(*find("suggestionA"), *find("suggestionB"));
    } else if (type == "clearSuggestions" && isLead) {
        suggestions = Json::array();
    } else if (type == "updateIsSuggestionsLocked" && isLead) {
        room.state["isSuggestionsLocked"] = command["isSuggestionsLocked"];
    } else {
        return false;
    }
    Tell(room, command);
    return true;
}

// ---- Rounds ----

// Sends only the status of the room: clients derive the statuses of the players from it.
void RoomServer::TakeStatus(Room& room, const std::string& status) {
    room.state["status"] = status;
    room.round.clear();
    Tell(room, {{"type", "updateStatus"}, {"status", status}});
    if (status == "selecting") ResetStatuses(room.state, [](auto&) { return true; });
    if (status != "playing") return;
    room.state["results"] = Json::array();
    ResetStatuses(room.state, [](auto& old) { return old == "skipped"; });
    room.round = "round " + std::to_string(++room.rounds);
    double seed = std::uniform_int_distribution(0, 9999)(*std::make_unique<std::random_device>()) / 10000.0;
    Tell(room, {{"type", "startRound"}, {"state", room.round}, {"seed", seed}});
}

void RoomServer::TakeUserStatus(Room& room, const Player& player, const std::string& status) {
    bool isPreparing = room.state["status"] == "preparing", isPlaying = room.state["status"] == "playing";
    bool fits = isPreparing ? status != "playing" : isPlaying && (status == "waiting" || status == "playing");
    if (!fits) return;
    Json& entry = *FindBy(room.state["userStatuses"], "userId", player.id);
    entry["status"] = status;
    Tell(room, {{"type", "updateUserStatus"}, {"userStatus", entry}});
}

// A client ignores all events during a play, so it gets the whole state again afterwards.
void RoomServer::Finish(Room& room, Player& player, const Json& command) {
    Json& state = room.state;
    bool isNew = FindBy(state["results"], "userId", player.id) == state["results"].end();
    if (command["state"] == room.round && isNew) {
        Json result = {{"userId", player.id}, {"result", command["result"]}};
        state["results"].push_back(result);
        Tell(room, {{"type", "addResult"}, {"result", result}}, &player);
        TakeUserStatus(room, player, "waiting");
        bool isRelaxed = ReadQueries(state["optionValues"].get<std::string>())["relaxed"] == "1";
        if (!isRelaxed) AddScore(room, player, command["result"]["arcadeScore"]);
    }
    SendState(player);
}

void RoomServer::AddScore(Room& room, const Player& player, int score) {
    Json& sections = room.state["scoreboardSections"];
    if (sections.empty()) sections.push_back({{"title", "#SCORE"}, {"icon", "trophy"}, {"scores", Json::array()}});
    Json& scores = sections[0]["scores"];
    RemoveBy(scores, "userId", player.id);
    scores.push_back({{"userId", player.id}, {"value", std::to_string(score)}});
    std::ranges::stable_sort(scores.get_ref<Json::array_t&>(), std::greater(), [](auto& entry) {
        return std::stoi(entry["value"].template get<std::string>());
    });
    Tell(room, {{"type", "updateScoreboardSections"}, {"scoreboardSections", sections}}, &player);
}

// ---- For lists and tests ----

void RoomServer::Tell(const Room& room, const Json& event, const Player* except) const {
    for (auto& [session, player] : players_) {
        if (player.line && &player != except && &rooms_.at(player.room) == &room) {
            player.line->Send(SocketLine::Frame(SocketLine::Text, event.dump()));
        }
    }
}

Json RoomServer::List() const {
    static const std::map<std::string, std::string> words = {
        {"selecting", R"(##LOCALIZE:{"en":"Choosing a level","ja":"レベルを選んでいます"})"},
        {"preparing", R"(##LOCALIZE:{"en":"Getting ready","ja":"準備しています"})"},
        {"playing", R"(##LOCALIZE:{"en":"Playing","ja":"プレイしています"})"}};
    std::lock_guard lock(mutex_);
    Json items = Json::array();
    for (auto& [name, room] : rooms_) {
        size_t count = room.state["users"].size();
        if (count == 0) continue;
        auto isMaster = [&](auto& entry) { return entry.second.room == name && room.state["master"] == entry.second.id; };
        auto master = std::ranges::find_if(players_, isMaster);
        items.push_back({{"name", name}, {"title", room.state["title"]}, {"subtitle", words.at(room.state["status"])},
            {"master", master == players_.end() ? "" : master->second.name}, {"tags", {{{"title", std::to_string(count)}, {"icon", "player"}}}}});
    }
    return items;
}

void RoomServer::Send(const std::string& bytes) const {
    std::unique_lock lock(mutex_);
    auto isComing = [](auto& entry) { return entry.second.isComing; };
    arrival_.wait_for(lock, std::chrono::seconds(5), [&] { return std::ranges::none_of(players_, isComing); });
    for (auto& [session, player] : players_) {
        if (player.line) player.line->Send(bytes);
    }
}
void RoomServer::Break() const {
    std::lock_guard lock(mutex_);
    for (auto& [session, player] : players_) {
        if (player.line) player.line->Break();
    }
}
std::vector<Json> RoomServer::TakeCommands() {
    std::lock_guard lock(mutex_);
    return std::exchange(commands_, {});
}
Json RoomServer::TakeCommand(const std::string& type) {
    std::lock_guard lock(mutex_);
    Json found;
    std::erase_if(commands_, [&](auto& command) {
        if (command["type"] != type) return false;
        found = command;
        return true;
    });
    return found;
}
Json RoomServer::Snapshot(const std::string& room) const {
    std::lock_guard lock(mutex_);
    return rooms_.at(room).state;
}

}  // namespace Vantrel::Testing
