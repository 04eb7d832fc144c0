// What a room's events change, and what a server may not send.
#include "Clients/Multiplayer/RoomReplica.h"

#include <gtest/gtest.h>

#include "AppData/Blacklist.h"
#include "Core/Product.h"
#include "base/WallClock.h"
#include "support/Errors.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Clients::Multiplayer;


namespace {

constexpr int64_t Now = 1'700'000'000'000;
constexpr const char* Address = "http://here";

template <class Range, class Describe> std::string List(const Range& range, Describe describe) {
    std::string list;
    for (auto& entry : range) list += (list.empty() ? "" : " ") + describe(entry).ToStd();
    return list;
}
String IdOf(const Profile& profile) { return profile ? profile->id : ""; }

String Describe(const ChatLine& line) {
    if (auto* said = std::get_if<UserChatMessage>(&line)) {
        auto text = said->message.As<TextChatMessage>();
        return Join("#", ToText(said->nonce), " ", said->profile->id, " says ", text ? text->value : "a phrase");
    }
    if (auto* told = std::get_if<RoomChatMessage>(&line)) return Join("#", ToText(told->nonce), " ", told->value);
    auto& news = std::get<SystemChatMessage>(line);
    constexpr const char* Kinds[] = {"selecting", "preparing", "playing", "master", "lead", "options", "level", "level options",
        "auto exit", "connected", "disconnected"};
    return Join(Kinds[news.kind], news.profile ? " " : "", IdOf(news.profile), news.level ? " " + news.level->name.ToStd() : "");
}

// The whole state of a room, under the names that the cases use.
using Description = std::vector<std::pair<std::string, std::string>>;
Description Describe(const RoomReplica& room) {
    auto pair = [](auto& entry) { return Join(ToText(entry.first), ":", ToText(entry.second)); };
    auto round = room.CurrentRound().Value();
    auto& chat = room.ChatMessages().Get();
    return {{"title", room.Title().Value().ToStd()}, {"status", ToText(room.Status().Get()).ToStd()},
        {"master", IdOf(room.Master().Get()).ToStd()}, {"lead", IdOf(room.Lead().Get()).ToStd()},
        {"options", List(room.Options().Get(), [](auto& form) { return form->type; })},
        {"values", List(*room.OptionValues().Get(), pair)},
        {"level", room.Level().Get() ? room.Level().Get()->name.ToStd() : ""},
        {"level options", List(*room.LevelOptions().Get(), pair)}, {"auto exit", ToText(room.GetAutoExit().Get()).ToStd()},
        {"round", round ? Join(round->state, " ", ToText(round->seed)).ToStd() : ""},
        {"results", List(*room.Results().Get(), [](auto& entry) { return entry.first; })},
        {"users", List(room.Users().Get(), [](auto& member) { return member.profile->id; })},
        {"statuses", List(*room.UserStatuses().Get(), pair)},
        {"locked", room.IsSuggestionsLocked().Get() ? "yes" : "no"},
        {"suggestions", List(room.Suggestions().Get(), [](auto& one) { return Join(one->userId, ":", one->level->name); })},
        {"description", room.ScoreboardDescription().ToString().ToStd()},
        {"sections", List(room.ScoreboardSections().Get(), [](auto& section) {
            auto describe = [](auto& score) { return Join(score->userId, ":", score->value); };
            return Join(section->title, section->icon, "(", List(section->scores, describe), ")");
        })},
        {"chat", chat.IsEmpty() ? "" : Describe(chat[0]).ToStd()}};
}

std::string GetChanges(const Description& old, const Description& now) {
    std::string changes;
    for (size_t i = 0; i < now.size(); ++i) {
        if (now[i] != old[i]) changes += (changes.empty() ? "" : " ") + now[i].first + "=" + now[i].second;
    }
    return changes;
}

class RoomReplicaTest : public testing::Test {
protected:
    StartedApp app;
    std::map<std::string, std::string> words{{"RESULT", R"({"grade":"pass","arcadeScore":1,"accuracyScore":1,"combo":1,"perfect":1,)"
                                                        R"("great":0,"good":0,"miss":0,"totalCount":1})"},
        {"ANN", SignStatement("0042").dump()}, {"BEN", SignStatement("0043").dump()}, {"CHI", SignStatement("0044").dump()}};

    RoomReplicaTest() {
        WallClock::Set([] { return WallClock::FileTimeFromUnix(Now); });
    }
    ~RoomReplicaTest() override { WallClock::Set(nullptr); }

    // A member with a statement that the account service has signed.
    Testing::Json SignStatement(const char* handle, int64_t time = Now, const char* address = Address, const char* name = "r1") {
        return app.hosts.account.SignStatement({{"type", "authenticateMultiplayer"}, {"address", address}, {"room", name}, {"time", time},
            {"userProfile", app.hosts.account.Profile(handle)}});
    }

    Handle<RoomReplica> MakeRoom() { return New<RoomReplica>("7", Address, "r1", "A room"); }
    // Replaces all words in a single pass, since a signature may contain any of them.
    std::string Expand(std::string_view text) const {
        std::string expanded;
        while (!text.empty()) {
            auto found = std::ranges::find_if(words, [&](auto& entry) { return text.starts_with(entry.first); });
            expanded += found == words.end() ? text.substr(0, 1) : found->second;
            text.remove_prefix(found == words.end() ? 1 : found->first.size());
        }
        return expanded;
    }
    // This is Ann's client. Ann is master, and Ben is lead.
    const std::string snapshot =
        R"("update","allowOtherServers":false,"reportUserOptions":[],"title":"Room","status":"selecting","master":"7","lead":"8",)"
        R"("options":[{"type":"calm","title":"","requireConfirmation":false,"options":[]},)"
        R"({"type":"duel","title":"","requireConfirmation":false,"options":[]}],"optionValues":"type=calm",)"
        R"("level":{"address":"http://here","name":"one"},"levelOptions":[{"index":0,"value":1}],"autoExit":"off",)"
        R"("isSuggestionsLocked":false,"suggestions":[{"userId":"7","level":{"address":"a","name":"x"}},)"
        R"({"userId":"8","level":{"address":"a","name":"y"}}],"scoreboardSections":[)"
        R"({"title":"S","scores":[{"userId":"7","value":"a"},{"userId":"8","value":"b"}]},{"title":"T","scores":[]}],)"
        R"("results":[],"users":[ANN,BEN],"userStatuses":[{"userId":"7","status":"waiting"},{"userId":"8","status":"waiting"}])";
    // Takes an event without its braces and without the key "type".
    void Receive(RoomReplica& room, const std::string& event) const { room.Receive(Expand("{\"type\":" + event + "}")); }
};

struct Case {
    const char* event;
    std::string expected;  // all changes, or the error; unusable values from members are left out
    std::vector<const char*> before = {};
};

// Each gives a list a third row: with two, forth is the same as back.
constexpr const char *Chi = R"("addUser","user":CHI)",
                     *ThirdSuggestion = R"("addSuggestion","suggestion":{"userId":"8","level":{"address":"a","name":"z"}})",
                     *ThirdSection = R"("insertScoreboardSection","index":2,"scoreboardSection":{"title":"U","scores":[]})",
                     *ThirdScore =
                         R"("insertScoreboardSectionScore","sectionIndex":0,"index":2,"score":{"userId":"9","value":"c"})";

constexpr const char *Preparing = R"("updateStatus","status":"preparing")", *Playing = R"("updateStatus","status":"playing")",
                     *Round = R"("startRound","state":"s","seed":0.5)";

}  // namespace

TEST_F(RoomReplicaTest, EachEventChangesWhatItSaysOrIsRefused) {
    const Case cases[] = {
        {R"("updateTitle","title":"#LEVEL")", "title=Level"},
        {Preparing, "status=Preparing chat=preparing"},
        {R"("updateStatus","status":"selecting")", "status=Selecting round= statuses=7:Waiting 8:Waiting chat=selecting",
            {Preparing, Playing, Round, R"("updateUserStatus","userStatus":{"userId":"8","status":"ready"})"}},
        {Playing, "status=Playing results= statuses=7:Ready 8:Waiting chat=playing",
            {R"("addResult","result":{"userId":"7","result":RESULT})", Preparing,
                R"("updateUserStatus","userStatus":{"userId":"7","status":"ready"})",
                R"("updateUserStatus","userStatus":{"userId":"8","status":"skipped"})"}},
        // A server may take a round back while somebody plays.
        {Preparing, "status=Preparing chat=preparing",
            {Playing, R"("updateUserStatus","userStatus":{"userId":"7","status":"playing"})"}},
        {Playing, "status=Playing chat=playing", {R"("updateLevel","level":null)"}},
        {R"("updateStatus","status":7)", "status=Preparing chat=preparing"},
        {R"("updateMaster","master":"8")", "master=8 chat=master 8"},
        {R"("updateMaster","master":null)", "master="},
        {R"("updateMaster","master":"9")", "master="},
        {R"("updateLead","lead":"7")", "lead=7 chat=lead 7"},
        {R"("updateLead","lead":"Ben")", "lead="},
        {R"("updateOptions","options":[{"type":"new","title":"","requireConfirmation":false,"options":[]}],"optionValues":"type=new")",
            "options=new values=type:new chat=options"},
        {R"("updateOptions","options":[],"optionValues":"")", "Invalid options: length=0"},
        {R"("updateOptionValues","optionValues":"type=duel&a=b%20c")", "values=type:duel a:b c chat=options"},
        {R"("updateOptionValues","optionValues":"a=b")", "values=a:b type:calm chat=options"},
        {R"("updateOptions","options":[{"type":"new","title":"","requireConfirmation":false,"options":[]}],"optionValues":7)",
            "options=new values=type:new chat=options"},
        {R"("updateLevel","level":{"address":"a","name":"two"})", "level=two level options= chat=level two"},
        {R"("updateLevel","level":null)", "level= level options="},
        {R"("updateLevel","level":null)", "", {Preparing}},
        {R"("updateLevelOptions","levelOptions":[{"index":2,"value":0.5}])", "level options=2:0.5 chat=level options"},
        {R"("updateLevelOptions","levelOptions":[{"index":2,"value":0},{"index":2,"value":1}])",
            "Duplicated level option: levelOption=LevelOptionEntry { Index = 2, Value = 1 }"},
        {R"("updateLevelOptions","levelOptions":[])", "Cannot change level options", {Playing}},
        {R"("updateLevelOption","levelOption":{"index":3,"value":2})", "level options=0:1 3:2 chat=level options"},
        {R"("updateLevelOption","levelOption":{"index":3,"value":2})", "", {Preparing}},
        {R"("updateAutoExit","autoExit":"pass")", "auto exit=Pass chat=auto exit"},
        {R"("updateAutoExit","autoExit":9)", "chat=auto exit"},
        {R"("updateAutoExit","autoExit":"pass")", "", {Preparing}},
        {Round, "round=s 0.5", {Playing}},
        {Round, "", {Round, Playing}},

        {R"("updateUsers","users":[CHI,ANN])", "users=9 7"},
        {R"("updateUsers","users":[BEN])", "Missing self: id=7"},
        {R"("updateUsers","users":[ANN,ANN])", "Duplicated user: id=7"},
        {R"("addUser","user":CHI)", "users=7 8 9 statuses=7:Waiting 8:Waiting 9:Waiting chat=connected 9"},
        {R"("removeUser","user":BEN)", "lead= users=7 statuses=7:Waiting sections=S(7:a) T() chat=disconnected 8"},
        {R"("removeUser","user":ANN)", "Cannot remove self: id=7"},
        {R"("updateUserStatuses","userStatuses":[{"userId":"8","status":"ready"},{"userId":"7","status":"skipped"}])",
            "statuses=8:Ready 7:Skipped", {Preparing}},
        {R"("updateUserStatuses","userStatuses":[{"userId":"8","status":"waiting"}])", "Invalid user statuses: missing users"},
        {R"("updateUserStatus","userStatus":{"userId":"8","status":"ready"})", ""},
        {R"("updateUserStatus","userStatus":{"userId":"8","status":"playing"})", "", {Preparing}},
        {R"("updateUserStatus","userStatus":{"userId":"9","status":"waiting"})", ""},
        {R"("updateUserStatus","userStatus":{"userId":"8","status":9})", "statuses=7:Waiting 8:Waiting",
            {Preparing, R"("updateUserStatus","userStatus":{"userId":"8","status":"ready"})"}},

        {R"("addChatMessage","nonce":3,"message":{"userId":"8","value":"Hi","type":"text"})", "chat=#3 8 says Hi"},
        {R"("addChatMessage","message":{"type":"text","userId":null,"value":"Welcome"})", "chat=#0 Welcome"},
        {R"("addChatMessage","message":{"type":"quick","userId":null,"value":"gg"})", ""},
        {R"("addChatMessage","message":{"type":"quick","userId":"9","value":"gg"})", ""},
        {R"("addChatMessage","message":{"type":"quick","userId":"8","value":7})", ""},

        {R"("updateIsSuggestionsLocked","isSuggestionsLocked":true)", "locked=yes"},
        {R"("updateSuggestions","suggestions":[{"userId":"8","level":{"address":"a","name":"z"}}])", "suggestions=8:z"},
        {R"("addSuggestion","suggestion":{"userId":"8","level":{"address":"a","name":"x"}})", "suggestions=7:x 8:y 8:x"},
        {R"("addSuggestion","suggestion":{"userId":"7","level":{"address":"a","name":"x"}})", ""},
        {R"("removeSuggestion","suggestion":{"userId":"7","level":{"address":"a","name":"x"}})", "suggestions=8:y"},
        {R"("swapSuggestions","suggestionA":{"userId":"7","level":{"address":"a","name":"x"}},)"
         R"("suggestionB":{"userId":"8","level":{"address":"a","name":"z"}})", "suggestions=8:z 8:y 7:x", {ThirdSuggestion}},
        {R"("clearSuggestions")", "suggestions="},

        {R"("updateScoreboardDescription","scoreboardDescription":"Best of three")", "description=Best of three"},
        {R"("updateScoreboardSections","scoreboardSections":[])", "sections="},
        {R"("updateScoreboardSections","scoreboardSections":[{"title":"N","scores":[{"userId":"9","value":""}]}])",
            "Scoreboard user does not exist: userId=9"},
        {R"("updateScoreboardSection","index":1,"scoreboardSection":{"title":"N","scores":[]})", "sections=S(7:a 8:b) N()"},
        {R"("insertScoreboardSection","index":2,"scoreboardSection":{"title":"N","scores":[]})", "sections=S(7:a 8:b) T() N()"},
        {R"("insertScoreboardSection","index":3,"scoreboardSection":{"title":"N","scores":[]})", "Invalid index: index=3"},
        {R"("moveScoreboardSection","fromIndex":0,"toIndex":2)", "sections=T() U() S(7:a 8:b)", {ThirdSection}},
        {R"("moveScoreboardSection","fromIndex":0,"toIndex":2)", "Invalid index: toIndex=2"},
        {R"("swapScoreboardSections","indexA":2,"indexB":0)", "sections=U() T() S(7:a 8:b)", {ThirdSection}},
        {R"("swapScoreboardSections","indexA":-1,"indexB":0)", "Invalid index: indexA=-1"},
        {R"("removeScoreboardSection","index":0)", "sections=T()"},
        {R"("updateScoreboardSectionTitle","index":0,"title":"N")", "sections=N(7:a 8:b) T()"},
        {R"("updateScoreboardSectionIcon","index":1,"icon":"!")", "sections=S(7:a 8:b) T!()"},
        {R"("updateScoreboardSectionScores","index":1,"scores":[{"userId":"8","value":"c"}])", "sections=S(7:a 8:b) T(8:c)"},
        {R"("updateScoreboardSectionScoresValue","index":0,"values":["c"])", "sections=S(7:c 8:b) T()"},
        {R"("updateScoreboardSectionScoresValue","index":1,"values":["c"])", "Invalid values: length=1"},
        {R"("mergeScoreboardSectionScores","index":0,"scores":[{"userId":"8","value":"c"}])", "sections=S(7:a 8:c) T()"},
        {R"("mergeScoreboardSectionScores","index":1,"scores":[{"userId":"8","value":"c"}])",
            "Scoreboard user does not exist: userId=8"},
        {R"("arrangeScoreboardSectionScores","sectionIndex":0,"indexes":[1])", "sections=S(8:b) T()"},
        {R"("arrangeScoreboardSectionScores","sectionIndex":0,"indexes":[1,2,0])", "sections=S(8:b 9:c 7:a) T()", {Chi, ThirdScore}},
        {R"("arrangeScoreboardSectionScores","sectionIndex":0,"indexes":[1,1])", "Duplicated score index: index=1"},
        {R"("arrangeScoreboardSectionScores","sectionIndex":0,"indexes":[2,2])", "Invalid index: index=2"},
        {R"("insertScoreboardSectionScore","sectionIndex":0,"index":1,"score":{"userId":"9","value":"c"})",
            "sections=S(7:a 9:c 8:b) T()"},  // somebody who is not here
        {R"("insertScoreboardSectionScore","sectionIndex":0,"index":1,"score":{"userId":"7","value":"c"})",
            "Duplicated scoreboard user: userId=7"},
        {R"("moveScoreboardSectionScore","sectionIndex":0,"fromIndex":2,"toIndex":0)", "sections=S(9:c 7:a 8:b) T()",
            {Chi, ThirdScore}},
        {R"("moveScoreboardSectionScore","sectionIndex":2,"fromIndex":1,"toIndex":0)", "Invalid section index: sectionIndex=2"},
        {R"("swapScoreboardSectionScores","sectionIndex":0,"indexA":0,"indexB":2)", "sections=S(9:c 8:b 7:a) T()",
            {Chi, ThirdScore}},
        {R"("removeScoreboardSectionScore","sectionIndex":0,"index":0)", "sections=S(8:b) T()"},

        {R"("addResult","result":{"userId":"8","result":RESULT})", "results=8"},
        {R"("addResult","result":{"userId":"9","result":RESULT})", ""},
        {R"("addResult","result":{"userId":"8","result":RESULT})", "",
            {R"("addResult","result":{"userId":"8","result":RESULT})"}},
    };
    std::set<std::string> kinds{"update"};
    for (auto& [event, expected, before] : cases) {
        auto room = MakeRoom();
        Receive(*room, snapshot);
        for (auto* earlier : before) Receive(*room, earlier);
        auto old = Describe(*room);
        std::string error = ErrorOf([&] { Receive(*room, event); });
        EXPECT_EQ(error.empty() ? GetChanges(old, Describe(*room)) : error, expected) << event;
        kinds.insert(std::string(event + 1, strchr(event + 1, '"')));
    }
    EXPECT_EQ(kinds.size(), 42u);
}

TEST_F(RoomReplicaTest, MessagesAreReadStrictly) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"type":"startRound","state":"s","seed":0.9999999})", ""},
        {R"({"type":"startRound","state":"s","seed":0.99999999})", "$.Seed is out of range"},  // 1, as a float
        {R"({"type":"startRound","state":null,"seed":5})", "$.State is null"},
        {R"({"type":"updateScoreboardSectionScoresValue","index":0,"values":[null]})", "$.Values[0] is null"},
        {"null", "$ is null"},
        {R"({"type":"removeScoreboardSection","index":1.0})", "index"},
        {R"({"type":"UpdateTitle","title":"x"})", "UpdateTitle"},
        {R"({"title":"x"})", "type"},
    };
    for (auto& [message, expected] : cases) {
        auto room = MakeRoom();
        std::string found = ErrorOf([&] { room->Receive(message); });  // also before the whole room has come
        EXPECT_TRUE(std::string_view(expected).empty() ? found.empty() : found.contains(expected)) << message << ": " << found;
    }
    auto room = MakeRoom();
    std::string withoutTitle = snapshot;
    withoutTitle.replace(withoutTitle.find(R"("title":"Room",)"), 15, "");
    EXPECT_NE(ErrorOf([&] { Receive(*room, withoutTitle); }), "");
    EXPECT_FALSE(room->HasUpdate());
}

TEST_F(RoomReplicaTest, WhatOneMemberSendsEndsNobodysStay) {
    auto room = MakeRoom();
    Testing::Json whole = Testing::Json::parse(Expand("{\"type\":" + snapshot + "}"));
    auto& suggestions = whole["suggestions"];
    suggestions.push_back(suggestions[0]);
    suggestions.push_back({{"userId", "8"}, {"level", {{"address", "a"}, {"name", nullptr}}}});
    suggestions.push_back({{"userId", "8"}, {"level", "no level"}});
    whole["status"] = "preparing";
    whole["optionValues"] = "type=gone";
    whole["levelOptions"].push_back({{"index", 1}, {"value", nullptr}});
    whole["userStatuses"][1]["status"] = "what only a later version knows";
    whole["autoExit"] = whole["userStatuses"][1]["status"];
    whole["lead"] = "has left";
    whole["results"] = {{{"userId", "8"}, {"result", Testing::Json::parse(words["RESULT"])}}};
    whole["results"][0]["result"]["grade"] = 9;
    room->Receive(whole.dump());
    EXPECT_EQ(room->Status().Get(), RoomStatus::Preparing);
    EXPECT_EQ(room->Suggestions().Get().Size(), 2);
    EXPECT_EQ(*room->UserStatuses().Get()->Find("8"), UserStatus::Waiting);
    EXPECT_EQ((*room->Results().Get()->Find("8"))->grade, Core::Grade::Pass);
    whole["level"]["name"] = nullptr;
    whole["userStatuses"][1].erase("status");
    room->Receive(whole.dump());
    EXPECT_EQ(room->Status().Get(), RoomStatus::Preparing) << "without a level, so that its master can end it";

    auto old = Describe(*room);
    for (const char* event : {R"("addChatMessage","nonce":null,"message":{"type":"text","userId":"8","value":""})",
             R"("addChatMessage","message":{"type":"sticker","userId":"8"})"}) {
        EXPECT_NO_THROW(Receive(*room, event)) << event;
    }
    EXPECT_EQ(GetChanges(old, Describe(*room)), "");
    Receive(*room, R"("addChatMessage","message":{"type":"text","userId":"8","value":")" + std::string(100'000, 'x') + "\"}");
    auto& said = std::get<UserChatMessage>(room->ChatMessages().Get()[0]);
    EXPECT_LT(said.message.As<TextChatMessage>()->value.View().size(), 2000u);
}

// Newcomers receive what members have sent, so an unusable value must have the same effect for everybody.
TEST_F(RoomReplicaTest, WhoeverComesLaterSeesWhatTheOthersSee) {
    Testing::Json whole = Testing::Json::parse(Expand("{\"type\":" + snapshot + "}"));
    whole.update({{"levelOptions", Testing::Json::array()}, {"autoExit", "pass"}, {"isSuggestionsLocked", true}});
    const std::pair<std::string, std::string> events[] = {{"updateStatus", "status"}, {"updateMaster", "master"},
        {"updateLead", "lead"}, {"updateOptionValues", "optionValues"}, {"updateLevel", "level"}, {"updateAutoExit", "autoExit"},
        {"updateIsSuggestionsLocked", "isSuggestionsLocked"}};
    const std::string deep = std::string(5000, '[') + std::string(5000, ']'), endless(100'000, 'x');
    const std::string values[] = {"", "null", "7", "\"later\"", "NaN", deep, R"({"address":"a","name":")" + endless + "\"}"};
    for (auto& [type, member] : events) {
        for (auto& value : values) {
            std::string given = value.empty() ? "" : ",\"" + member + "\":" + value;
            auto room = MakeRoom(), later = MakeRoom();
            room->Receive(whole.dump());
            room->Receive("{\"type\":\"" + type + "\"" + given + "}");
            Testing::Json others = whole;
            others.erase(member);
            std::string greeting = others.dump();
            later->Receive(greeting.insert(greeting.size() - 1, given));
            auto seen = Describe(*room), now = Describe(*later);
            now.back() = seen.back();  // the chat
            EXPECT_EQ(GetChanges(seen, now), "") << given.substr(0, 100);
        }
    }
}

TEST_F(RoomReplicaTest, AMessageOfNothingButNonsenseIsGivenUp) {
    auto room = MakeRoom();
    std::string endless = "1";
    for (int i = 0; i < 200'000; ++i) endless += ",1";
    EXPECT_NE(ErrorOf([&] { Receive(*room, R"("updateSuggestions","suggestions":[)" + endless + "]"); }), "");
}

TEST_F(RoomReplicaTest, TheAccountServiceVouchesForEachMember) {
    constexpr int64_t Day = 86'400'000;
    Testing::Json forged = SignStatement("0043");
    std::string text = forged["authentication"];
    text[20] = text[20] == 'A' ? 'B' : 'A';
    forged["authentication"] = text;
    const std::pair<Testing::Json, std::string> cases[] = {
        {SignStatement("0043", Now - Day), ""},
        {SignStatement("0043", Now - Day - 1), "Expired: time=1699913599999"},
        {SignStatement("0043", Now, Address, "r2"), "Room mismatch: expected=r1 actual=r2"},
        {SignStatement("0043", Now, "http://there"), "Address mismatch: expected=http://here actual=http://there"},
        {forged, "Invalid signature: authentication=" + text + " signature=" + forged["signature"].get<std::string>()},
    };
    for (auto& [user, expected] : cases) {
        words["BEN"] = user.dump();
        auto room = MakeRoom();
        EXPECT_EQ(ErrorOf([&] { Receive(*room, snapshot); }), expected);
    }
    words["BEN"] = SignStatement("0043").dump();
    auto room = MakeRoom();
    Receive(*room, snapshot);
    WallClock::Set([] { return WallClock::FileTimeFromUnix(Now + Day + 1); });
    EXPECT_EQ(ErrorOf([&] { Receive(*room, snapshot); }), "") << "who stays for longer is still welcome";
    EXPECT_EQ(ErrorOf([&] { Receive(*room, Chi); }), "Expired: time=1700000000000");
}

TEST_F(RoomReplicaTest, TheChatKeepsTwentyLinesAndHidesWhoIsBlocked) {
    auto room = MakeRoom();
    Receive(*room, snapshot);
    for (int i = 1; i <= 21; ++i) {
        Receive(*room, R"("addChatMessage","nonce":)" + std::to_string(i) + R"(,"message":{"type":"text","userId":"8","value":"."})");
    }
    auto& lines = room->ChatMessages().Get();
    EXPECT_EQ(lines.Size(), 20);
    EXPECT_EQ(Describe(lines[19]), "#2 8 says .");
    Profile ben = room->Users().Get()[1].profile;
    EXPECT_EQ(room->ToFullName(ben), "Ben#0043");
    AppData::Blacklist::Add("0043");
    AppData::Blacklist::Add("0042");
    EXPECT_EQ(room->ToFullName(ben), "-");
    EXPECT_EQ(room->ToFullName(room->Users().Get()[0].profile), "Ann#0042") << "nobody hides from themselves";
}
