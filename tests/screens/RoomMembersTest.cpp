// What players see and may do who are neither master nor lead of their room, beside one who is both, and what changes when
// they take over.
#include "AppData/Blacklist.h"
#include "AppData/CustomServers.h"
#include "Settings/SettingsSystem.h"
#include "screens/RoomFixture.h"
#include "support/Rows.h"

using namespace Vantrel;
using testing::AllOf, testing::Contains, testing::IsSupersetOf, testing::Not;

namespace {

class RoomMembersTest : public RoomFixture {
protected:
    Testing::ContentServer game{Testing::Content::FromPackage(SampleGame::File())};

    RoomMembersTest() : RoomFixture(800, 1422) {}

    // Ann enters Ben's room and opens a tab. Ben came first, and so is master and lead.
    void JoinBen(const Handle<Draw::Texture>& tab) {
        LetBenIn();
        Arrive();
        Tap(tab);
    }
    // Waits until the server has taken all that Ann has sent, and the screen shows what has come of it.
    void Settle() {
        room->SendReportUser("8", {});  // changes nothing in the room, and arrives after all others
        AwaitCommand("reportUser");
        WaitUntilRoom([](auto&) { return true; });
    }
    // Sends Ben's command, and waits until Ann's screen shows what has come of it.
    void BenSends(const Testing::Json& command) {
        Ben(command);
        Settle();
    }
    void BenSetsStatus(const char* status) { BenSends({{"type", "updateStatus"}, {"status", status}}); }
    void BenMakesAnn(const std::string& role) {
        BenSends({{"type", role == "master" ? "updateMaster" : "updateLead"}, {role, "7"}});
    }
    static Testing::Json Words(const char* sender, const char* words) {
        Testing::Json message = {{"type", "text"}, {"userId", sender ? Testing::Json(sender) : nullptr}, {"value", words}};
        return {{"type", "addChatMessage"}, {"nonce", 0}, {"message", message}};
    }
    Testing::Json Vil(size_t index) const {
        return {{"address", game.Address()}, {"name", SampleGame().Levels()[index]->name.ToStd()}};
    }
    // Lets Ann's screens offer the sample game's levels.
    void AddServer() {
        AppData::CustomServers::Add(AppData::CustomServer{game.Address(), "Vantrel Samples", nullptr, nullptr});
        Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    }
    void PickLevel(const char* button, const char* title) {
        Tap(button);
        for (const char* next : {"Vantrel Samples", "Levels", title}) WaitAndTap(next);
        Settle();
        device.WaitFor(title);  // the room names only the level's server, which is asked for the title
    }
    void TapBeside(const char* text, const Handle<Draw::Texture>& button) {
        Vantrel::TapBeside(device, text, button);
        Settle();
    }

    Testing::Json Now(const char* value) const { return server.rooms.Snapshot("r1")[value]; }
    std::string StatusOfAnn() const { return Now("userStatuses")[1]["status"]; }
    bool HasSentNothing() {
        Settle();
        return server.rooms.TakeCommands().empty();
    }
    std::vector<std::string> Texts() const {
        std::vector<std::string> texts;
        for (auto& text : device.Texts()) texts.push_back(text.ToStd());
        return texts;
    }
    // The colour of a tab's button, beside its icon.
    Color ColorOf(const Handle<Draw::Texture>& tab) {
        Vector2 place = device.Find(tab).Place().Bounds().Center();
        return device.ColorAt({place.x + 35, place.y});
    }
    // Whether a tab's button goes on and off, because the others wait for Ann.
    bool IsFlashing(const Handle<Draw::Texture>& tab) {
        Color first = ColorOf(tab);
        for (int i = 0; i < 2; ++i) {
            device.Advance(0.125);
            if (!(ColorOf(tab) == first)) return true;
        }
        return false;
    }
    bool IsBeside(const Handle<Draw::Texture>& picture, const char* name) const {
        float height = device.Find(name).Place().Bounds().Center().y;
        return std::ranges::any_of(device.FindAll(picture), [=](Vector2 place) { return std::abs(place.y - height) < 5; });
    }
};

}  // namespace

TEST_F(RoomMembersTest, OthersSeeWhatTheLeadChoosesAndMayLeaveOutARound) {
    JoinBen(Assets::Play);
    EXPECT_THAT(Texts(), AllOf(IsSupersetOf({"Selecting", "Ben#0043 is selecting...", "No level selected"}),
        Not(Contains("Select")), Not(Contains("Confirm"))));
    Ben({{"type", "updateLevel"}, {"level", Vil(0)}});
    Ben({{"type", "updateLevelOption"}, {"levelOption", {{"index", 0}, {"value", 1.5}}}});
    Ben({{"type", "updateAutoExit"}, {"autoExit", "fullCombo"}});
    for (const char* shown : {"Paper Lanterns", "Level Speed", "1.50", "Full Combo"}) device.WaitFor(shown);
    server.rooms.TakeCommands();
    WaitAndTap("Level Speed");
    Tap(Assets::AngleRight.Get());
    Tap("Level Speed");
    WaitAndTap("Auto Exit");
    Tap("Pass");
    EXPECT_TRUE(HasSentNothing());
    EXPECT_TRUE(device.Shows("1.50"));
    EXPECT_FALSE(device.Shows("Note Speed")) << "each player has their own";

    WaitAndTap(level->title);
    device.WaitFor("Watch");
    device.Advance(1);
    Tap(Assets::Play.Get());  // the tab that is shown: back to its first screen
    device.WaitFor("Selecting");
    Settle();
    EXPECT_FALSE(IsFlashing(Assets::Play));

    BenSetsStatus("preparing");
    EXPECT_TRUE(IsFlashing(Assets::Play)) << "the others wait for her choice";
    EXPECT_FALSE(IsFlashing(Assets::Suggestions));
    EXPECT_THAT(Texts(), AllOf(IsSupersetOf({"Preparing", "2 preparing, 0 ready, 0 skipped..."}), Not(Contains("Start")),
        Not(Contains("Cancel"))));
    Tap("Skip");
    Settle();
    EXPECT_EQ(StatusOfAnn(), "skipped");
    EXPECT_FALSE(IsFlashing(Assets::Play));
    BenSends({{"type", "updateUserStatus"}, {"status", "ready"}});
    EXPECT_THAT(Texts(), IsSupersetOf({"Skipped", "0 preparing, 1 ready, 1 skipped..."}));
    BenSetsStatus("playing");
    EXPECT_THAT(Texts(), AllOf(IsSupersetOf({"Playing", "1 loading, 0 playing..."}), Not(Contains("Finish"))));
    BenSends({{"type", "startGameplay"}, {"state", room->CurrentRound().Value()->state.ToStd()}});
    EXPECT_TRUE(device.Shows("0 loading, 1 playing..."));

    BenMakesAnn("master");
    Tap("Finish");
    const char* question = "Are you sure to finish?\n\nPlayers that are still playing will lose their results.";
    EXPECT_TRUE(device.Shows(question));
    Tap("Cancel");
    EXPECT_EQ((Settle(), Now("status")), "playing");
    BenSends({{"type", "updateUserStatus"}, {"status", "waiting"}});
    Tap("Finish");
    EXPECT_EQ((Settle(), Now("status")), "selecting") << "nobody plays any more, so there is nothing to ask";
    EXPECT_TRUE(device.Shows("Ben#0043 is selecting...")) << "Ben is still lead";
}

TEST_F(RoomMembersTest, WhoeverBecomesLeadAndMasterLeadsTheNextRound) {
    AddServer();
    JoinBen(Assets::Play);
    BenMakesAnn("lead");
    EXPECT_TRUE(device.Shows("You are selecting..."));
    PickLevel("Select", "Comet Chase");
    EXPECT_EQ(Now("level"), Vil(1));
    WaitAndTap("Auto Exit");
    WaitAndTap("Pass");
    WaitUntilRoom([](auto& now) { return now["autoExit"] == "pass"; });
    Tap("Confirm");
    Settle();
    EXPECT_THAT(Texts(), AllOf(Contains("Preparing"), Not(Contains("Start")))) << "Ben is still master";

    BenMakesAnn("master");
    Tap("Cancel");
    Settle();
    EXPECT_EQ(Now("status"), "selecting");
    Tap("Confirm");
    Settle();
    Tap("Skip");
    Settle();
    Tap("Start");
    EXPECT_TRUE(device.Shows("Are you sure to start?\n\nPlayers that are still preparing will be forced to skip."));
    Tap("Cancel");
    EXPECT_EQ((Settle(), Now("status")), "preparing");
    BenSends({{"type", "updateUserStatus"}, {"status", "skipped"}});
    Tap("Start");
    EXPECT_EQ((Settle(), Now("status")), "playing") << "everybody has decided, so there is nothing to ask";
}

TEST_F(RoomMembersTest, ARoundHasTheSameRulesForAllAndEndsOnTheScoreboard) {
    JoinBen(Assets::Play);
    Ben({{"type", "updateLevel"}, {"level", Vil(0)}});
    Ben({{"type", "updateLevelOption"}, {"levelOption", {{"index", 0}, {"value", 1.5}}}});
    Ben({{"type", "updateAutoExit"}, {"autoExit", "allPerfect"}});
    BenSetsStatus("preparing");
    device.WaitFor(level->title);
    WaitAndTap("Configuration");
    device.WaitFor("Note Speed");
    EXPECT_TRUE(device.Shows("1.50")) << "the room's speed";
    Tap(Assets::Play.Get());
    WaitAndTap("Ready");
    WaitAndTap("Cancel");  // no configuration before the first play
    Settle();
    EXPECT_EQ(StatusOfAnn(), "ready");
    EXPECT_TRUE(device.Shows("1 preparing, 1 ready, 0 skipped..."));
    Tap("Cancel");
    EXPECT_EQ((Settle(), StatusOfAnn()), "waiting");
    Tap("Ready");
    EXPECT_EQ((Settle(), StatusOfAnn()), "ready");

    Ben({{"type", "updateStatus"}, {"status", "playing"}});
    device.WaitFor("Grade");  // the first miss has ended the play
    EXPECT_TRUE(ShowsInOrder(device, {"Miss", "1", "Level Speed 1.50"}));
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Ann#0042");
    Settle();
    auto state = AwaitCommand("finishGameplay")["state"];
    Testing::Json result = {{"grade", "pass"}, {"arcadeScore", 900'000}, {"accuracyScore", 800'000}, {"combo", 5},
        {"perfect", 7}, {"great", 1}, {"good", 1}, {"miss", 1}, {"totalCount", 10}};
    BenSends({{"type", "finishGameplay"}, {"state", state}, {"result", result}});
    std::string description = room->ScoreboardDescription().ToString().ToStd();
    EXPECT_TRUE(ShowsInOrder(device, {"Scoreboard", description, "Score", "Ben#0043", "900000", "Ann#0042", "0"}));
    EXPECT_FALSE(device.Shows("Reset"));

    BenSetsStatus("selecting");
    BenSetsStatus("preparing");
    BenSends({{"type", "updateUserStatus"}, {"status", "ready"}});
    EXPECT_TRUE(IsBeside(Assets::Check, "Ben#0043"));
    EXPECT_TRUE(IsBeside(Assets::Loading, "Ann#0042"));
    BenSends({{"type", "updateUserStatus"}, {"status", "skipped"}});
    EXPECT_TRUE(IsBeside(Assets::Skip, "Ben#0043"));
    auto sections = Now("scoreboardSections");
    sections.push_back({{"title", "Wins"}, {"icon", "crown"}, {"scores", {{{"userId", "7"}, {"value", "3"}}}}});
    server.rooms.Say({{"type", "updateScoreboardSections"}, {"scoreboardSections", sections}});
    Settle();
    EXPECT_TRUE(ShowsInOrder(device, {"Ben#0043", "900000", "Ann#0042", "0", "Wins", "Ann#0042", "3"}));
    Tap("Ben#0043");
    EXPECT_TRUE(ShowsInOrder(device, {"Ben#0043", "900000", "90.0 %", "800000", "80.0 %", "5", "50.0 %", "7", "70.0 %"}));
    Tap(Assets::Scoreboard.Get());

    AppData::Blacklist::Add("0043");
    Settle();
    EXPECT_TRUE(ShowsInOrder(device, {"Score", "-", "900000", "Ann#0042", "0"}));
    BenMakesAnn("master");
    for (const char* answer : {"Cancel", "Confirm"}) {
        Tap("Reset");
        EXPECT_TRUE(device.Shows("Are you sure to reset scoreboard?"));
        Tap(answer);
        Settle();
        EXPECT_EQ(device.Shows("900000"), answer == std::string("Cancel"));
    }
}

TEST_F(RoomMembersTest, EverybodySuggestsLevelsAndTheLeadPicksOne) {
    AddServer();
    JoinBen(Assets::Suggestions);
    for (size_t i : {0, 1}) Ben({{"type", "addSuggestion"}, {"level", Vil(i)}});
    Settle();
    PickLevel("Add", "Moon on the Water");
    const char *lanterns = "Paper Lanterns", *comet = "Comet Chase", *moon = "Moon on the Water";
    for (auto* title : {lanterns, comet}) device.WaitFor(title);
    EXPECT_TRUE(ShowsInOrder(device, {lanterns, comet, moon}));
    EXPECT_EQ(Now("suggestions")[2], (Testing::Json{{"userId", "7"}, {"level", Vil(2)}}));
    EXPECT_THAT(Texts(), AllOf(Not(Contains("Lock")), Not(Contains("Clear"))));

    auto tapAll = [this](const Handle<Draw::Texture>& picture, size_t count) {
        for (size_t row = 0; row < count; ++row) device.Tap(device.FindAll(picture).at(row));
    };
    server.rooms.TakeCommands();
    tapAll(Assets::XMark, 2);  // Ben's
    for (auto* picture : {&Assets::AngleUp, &Assets::AngleDown, &Assets::Check}) tapAll(picture->Get(), 3);
    EXPECT_TRUE(HasSentNothing());
    BenSends({{"type", "updateIsSuggestionsLocked"}, {"isSuggestionsLocked", true}});
    tapAll(Assets::XMark, 3);
    Tap("Add");
    EXPECT_TRUE(HasSentNothing());
    EXPECT_TRUE(ShowsInOrder(device, {lanterns, comet, moon}));
    BenSends({{"type", "updateIsSuggestionsLocked"}, {"isSuggestionsLocked", false}});
    TapBeside(moon, Assets::XMark);
    EXPECT_FALSE(device.Shows(moon));
    PickLevel("Add", moon);

    BenMakesAnn("lead");
    TapBeside(lanterns, Assets::AngleDown);
    EXPECT_TRUE(ShowsInOrder(device, {comet, lanterns, moon}));
    TapBeside(moon, Assets::AngleUp);
    EXPECT_TRUE(ShowsInOrder(device, {comet, moon, lanterns}));
    TapBeside(comet, Assets::XMark);
    EXPECT_FALSE(device.Shows(comet));

    auto strict = server.rooms.Snapshot("r1");
    strict["allowOtherServers"] = false;
    server.rooms.Say(strict);
    Settle();
    TapBeside(lanterns, Assets::Check);
    const char* refusal = "This level cannot be selected because it is from a different server.\n\n"
                          "Please use a different level from the same server.";
    EXPECT_TRUE(device.Shows(refusal));
    Tap("Cancel");
    EXPECT_TRUE(Now("level").is_null());
    PickLevel("Add", comet);
    EXPECT_TRUE(device.Shows(refusal));
    Tap("Cancel");
    Tap(Assets::Suggestions.Get());
    server.rooms.Say(server.rooms.Snapshot("r1"));
    Settle();
    TapBeside(lanterns, Assets::Check);
    EXPECT_EQ(Now("level"), Vil(0));
    device.WaitFor("You are selecting...");  // on the Play tab
    device.WaitFor(lanterns);
    Settle();
    Tap(Assets::Suggestions.Get());
    Tap("Clear");
    Settle();
    EXPECT_TRUE(Now("suggestions").empty());
    EXPECT_FALSE(device.Shows(moon));
}

TEST_F(RoomMembersTest, PlayersTalkAndReadWhatHappens) {
    JoinBen(Assets::Chat);
    BenSends(Words("8", "Hi, Ann"));
    const std::pair<const char*, const char*> phrases[] = {{"Hello", "Hello!"}, {"Glhf", "Good luck, have fun!"},
        {"Gg", "Good game!"}, {"Ns", "Nice score!"}, {"Ty", "Thank you!"}};
    std::vector<std::string> lines{"Hi, Ann", "Ben#0043"};
    for (auto& [button, words] : phrases) {
        Tap(button);
        Settle();
        lines.insert(lines.begin(), {words, "Ann#0042"});
    }
    EXPECT_TRUE(ShowsInOrder(device, lines)) << "the newest on top";

    Tap(Assets::Keyboard.Get());
    device.Type(" ");
    server.rooms.TakeCommands();
    Tap(Assets::Send.Get());
    EXPECT_TRUE(HasSentNothing());
    device.TapOn(" ");
    device.Type("Ready?");
    Tap(Assets::Send.Get());
    EXPECT_EQ(AwaitCommand("addChatMessage")["message"]["value"], " Ready?");
    device.WaitFor("Enter message...");  // the field is empty again, and still has the keys
    device.Type("I am");
    device.PressKey(Loop::Key::Return);
    EXPECT_EQ(AwaitCommand("addChatMessage")["message"]["value"], "I am");
    Settle();
    Tap(Assets::Keyboard.Get());
    EXPECT_TRUE(ShowsInOrder(device, {"Ty", "I am", "Ann#0042", " Ready?", "Ann#0042", "Thank you!"}));

    server.rooms.Say(Words(nullptr, "#ROOM"));
    BenMakesAnn("lead");
    BenSends({{"type", "updateMaster"}, {"master", "8"}});
    EXPECT_TRUE(ShowsInOrder(device, {"Room master changed to Ben#0043.", "Room lead changed to Ann#0042.", "Room"}));

    // On the other tabs, the chat's button flashes, and a line has the latest news.
    Tap(Assets::Room.Get());
    Color dark = ColorOf(Assets::Chat);
    Ben(Words("8", "Where are you?"));
    device.WaitUntil([&] { return !(ColorOf(Assets::Chat) == dark); });
    EXPECT_TRUE(device.Shows("Ben#0043: Where are you?"));
    server.rooms.isQuiet = true;  // Ann's words are on their way for long
    auto say = [&](const char* words) { room->SendAddChatMessage(Clients::Multiplayer::TextChatMessage({.userId = "7"}, {words})); };
    say("Here!");
    device.Advance(1.5);
    EXPECT_TRUE(device.Shows("Ann#0042: Here!")) << "what Ben has said before is no news";
    say("And you?");
    room->Receive(Words("8", "I see you").dump());
    device.RunFrame();
    EXPECT_TRUE(device.Shows("Ben#0043: I see you"));
    server.rooms.isQuiet = false;

    AppData::Blacklist::Add("0043");
    BenSends(Words("8", "Answer me!"));
    EXPECT_FALSE(device.Shows("Ben#0043: Answer me!"));
    Tap(Assets::Chat.Get());
    EXPECT_THAT(Texts(), AllOf(Contains("Room master changed to -."), Contains("I am"), Not(Contains("Ben#0043")),
        Not(Contains("Answer me!")), Not(Contains("Hi, Ann"))));
    AppData::Blacklist::Remove("0043");
    Settle();
    EXPECT_TRUE(ShowsInOrder(device, {"Answer me!", "Ben#0043", "Where are you?"}));
}

TEST_F(RoomMembersTest, OnlyTheMasterDecidesWhoStaysAndWhoLeads) {
    JoinBen(Assets::Room);
    BenSends({{"type", "updateOptionValues"}, {"optionValues", "type=room&relaxed=1"}});
    EXPECT_TRUE(ShowsInOrder(device, {"Scores don't count", "ON", "Players", "Ben#0043", "Ann#0042"}));
    EXPECT_FALSE(device.Shows("Edit"));
    auto count = [this](const Handle<Draw::Texture>& picture) { return device.FindAll(picture).size(); };
    EXPECT_EQ(count(Assets::ReportUser), 2u);
    EXPECT_EQ(count(Assets::AddToBlacklist), 1u) << "nobody blocks themselves";
    EXPECT_EQ(count(Assets::XMark), 0u);
    BenMakesAnn("lead");
    EXPECT_EQ(count(Assets::Master) + count(Assets::Level), 2u) << "one badge for each role";
    EXPECT_TRUE(IsBeside(Assets::Master, "Ben#0043"));
    EXPECT_TRUE(IsBeside(Assets::Level, "Ann#0042"));

    const std::pair<Handle<Draw::Texture>, const char*> notices[] = {
        {Assets::AddToBlacklist, "Player Blocked"}, {Assets::RemoveFromBlacklist, "Player Unblocked"}};
    for (auto& [icon, notice] : notices) {
        device.TapOn(icon);
        device.WaitFor(notice);
        device.Advance(1);
    }
    Tap("Ben#0043");
    device.WaitFor("#0043");
    device.Advance(1);
    Tap(Assets::Room.Get());
    device.WaitFor("Players");

    BenMakesAnn("master");
    EXPECT_TRUE(device.Shows("Edit"));
    TapBeside("Ben#0043", Assets::Level);
    EXPECT_TRUE(device.Shows("Are you sure to change room lead to Ben#0043?"));
    Tap("Confirm");
    Settle();
    EXPECT_EQ(Now("lead"), "8");
    TapBeside("Ben#0043", Assets::Master);
    EXPECT_TRUE(device.Shows("Are you sure to change room master to Ben#0043?"));
    Tap("Confirm");
    Settle();
    EXPECT_EQ(Now("master"), "8");
    EXPECT_FALSE(device.Shows("Edit"));
    BenMakesAnn("master");
    TapBeside("Ann#0042", Assets::XMark);
    EXPECT_FALSE(device.Shows("Confirm")) << "nobody kicks themselves";
    TapBeside("Ben#0043", Assets::XMark);
    EXPECT_TRUE(device.Shows("Are you sure to kick Ben#0043?"));
    Tap("Confirm");
    Settle();
    EXPECT_FALSE(device.Shows("Ben#0043"));
    EXPECT_EQ(Now("users").size(), 1u);
    LetBenIn();
    Settle();
    EXPECT_TRUE(ShowsInOrder(device, {"Ann#0042", "Ben#0043"}));
    Tap(Assets::Chat.Get());
    EXPECT_TRUE(ShowsInOrder(device, {"Ben#0043 connected.", "Room lead changed to Ann#0042.", "Ben#0043 disconnected."}));
}
