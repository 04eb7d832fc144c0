#include "Audio/MenuMusic.h"
#include "Settings/Configurations.h"
#include "Settings/SettingsSystem.h"
#include "UI/Popup/PopupExtensions.h"
#include "loop/Display.h"
#include "screens/RoomFixture.h"
#include "support/Sounds.h"

using namespace Vantrel;
using testing::Contains;

namespace {
class RoomsTest : public RoomFixture {};
}  // namespace

TEST_F(RoomsTest, ARoomTakesThePlaceOfTheOtherScreensUntilItIsLeft) {
    Arrive();
    EXPECT_TRUE(device.Shows("You are selecting..."));
    device.PressKey(Loop::Key::Escape);
    WaitAndTap("Confirm");
    device.WaitUntil([] { return !Clients::IsInRoom(); });

    // A player who turns back on the way in is in no room, even if the server answers before the screen has gone.
    for (bool isGone : {true, false}) {
        server.Hold("/vantrel/rooms/r1");
        Enter();
        device.WaitUntil([&] { return server.Held() == 1; });
        device.Advance(1);
        device.PressKey(Loop::Key::Escape);
        if (isGone) device.WaitFor("Body home");
        server.Release("/vantrel/rooms/r1");
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        device.WaitFor("Body home");
        device.WaitUntil([] { return !Clients::IsInRoom(); });
    }

    // If the screen below is removed meanwhile, the room is the last screen, and leaving it is the end.
    bool isOver = false;
    home->OnExit([&] { isOver = true; });
    Enter();
    device.WaitFor("You are selecting...");
    home->Remove(home->Routes().Value()[0].id);
    device.Advance(1);
    EXPECT_FALSE(isOver);
    device.PressKey(Loop::Key::Escape);
    WaitAndTap("Confirm");
    device.WaitUntil([&] { return isOver; });
}

TEST_F(RoomsTest, EscapeClosesWhatIsOpenBeforeItAsksWhetherToLeave) {
    Arrive();
    Tap(Assets::Chat.Get());
    Tap(Assets::Keyboard.Get());
    device.Type("First");
    Disconnect();
    Tap(Assets::Play.Get());
    Tap(Assets::Chat.Get());
    device.Type("x");  // ignored while there is no connection
    Reconnect();
    device.Advance(1);
    device.Type(" wo");
    Tap(Assets::Play.Get());
    Tap(Assets::Chat.Get());
    device.Type("rds");
    device.WaitFor("First words");
    const char* question = "Are you sure to leave the room?";
    auto press = [&] {
        device.PressKey(Loop::Key::Escape);
        device.Advance(1);
        return device.Shows(question);
    };
    EXPECT_FALSE(press()) << "it leaves the field";
    device.Type("x");
    EXPECT_FALSE(device.Shows("First wordsx"));
    EXPECT_TRUE(press());
    Disconnect();
    Reconnect();
    EXPECT_FALSE(press()) << "it says no";
    Tap(Assets::VantrelLeft.Get());
    Disconnect();
    Reconnect();
    EXPECT_FALSE(press()) << "it closes the menu";
    Tap(Assets::VantrelLeft.Get());
    Tap("Back");
    EXPECT_TRUE(device.Shows(question));
    EXPECT_TRUE(Clients::IsInRoom());
}

TEST_F(RoomsTest, AConnectionThatIsBackLeavesTheOtherTabsTheirKeys) {
    Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    Display::SetSize(1000, 3000);
    Arrive();
    Tap(Assets::Chat.Get());
    Tap(Assets::Keyboard.Get());
    Tap(Assets::Play.Get());
    Tap("Select");
    WaitAndTap("Add");
    WaitAndTap("Enter custom server address...");
    device.Type("example");
    Disconnect();
    device.Advance(1);
    Reconnect();
    device.Advance(1);
    device.Type(".org");
    EXPECT_TRUE(device.Shows("example.org"));
}

TEST_F(RoomsTest, ARoundIsPlayedAndItsResultIsAmongTheScores) {
    Testing::ContentServer game(Testing::Content::FromPackage(SampleGame::File()));
    EnterToPlay(game);
    WaitAndTap("Confirm");
    WaitUntilRoom([&](auto& now) { return now["status"] == "preparing"; });
    WaitAndTap("Ready");
    WaitAndTap("Cancel");  // no configuration before the first play
    WaitUntilRoom([&](auto& now) { return now["userStatuses"][0]["status"] == "ready"; });
    device.WaitFor("0 preparing, 1 ready, 0 skipped...");
    EXPECT_EQ(std::ranges::count(device.Texts(), "Cancel"), 1) << "it ends the round, or only takes back that he is ready?";
    Tap(Assets::AngleLeft.Get());  // asks whether to leave, and the round does not wait for the answer
    Handle<Clients::ServerClient> source = New<Clients::CustomServerClient>(nullptr, game.Address());
    Core::SkinItem gone = *level->engine->skin;
    gone.data = Core::Vrl{.url = "/gone"};
    Configurations::GetLevelSavedItem(*level, Core::ItemType::Skin, *source).value.Set({source->GetVL(), gone});
    std::string program = level->engine->playData->url.ToStd();
    game.Hold(program);
    room->SendStartPlaying();
    device.WaitUntil([&] { return game.Held() == 1; });
    device.Advance(1.5);
    Tap(Assets::Chat.Get());  // the player reads the chat until the level has loaded
    game.Release(program);
    device.WaitFor("Retry");
    WaitAndTap("Cancel");  // the chosen skin is gone, but the round goes on
    device.WaitUntil([&] { return room->State().Get() == Clients::Multiplayer::MultiplayerClientState::Suspended; });
    device.Advance(3);
    device.TapOn(Assets::Menu.Get());
    device.Advance(0.5);
    EXPECT_FALSE(Runtimes::Runtime::Playing()->IsPaused()) << "nobody in a room waits for somebody else";
    Tap(Assets::XMark.Get());
    device.WaitFor("Grade");
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([this] { return std::ranges::count(device.Texts(), "Grade") == 0; });  // the result shows zeros too

    WaitAndTap("0");
    EXPECT_THAT(device.Texts(), Contains("Arc Score"));
    EXPECT_FLOAT_EQ(device.Find(Assets::XMark.Get()).Place().Bounds().height, 24) << "the grade";
    auto start = AwaitCommand("startGameplay");
    EXPECT_EQ(start["state"], AwaitCommand("finishGameplay")["state"]);
    EXPECT_EQ(start["level"]["name"], level->name.ToStd());
}

TEST_F(RoomsTest, ASecondTapDoesNotReachWhatComesNext) {
    EnterInSilence();
    Tap(Assets::Suggestions.Get());
    Testing::Json all = Testing::Json::array();
    for (auto* name : {"1", "2", "3"}) all.push_back({{"userId", "7"}, {"level", {{"address", "a"}, {"name", name}}}});
    room->Receive(Testing::Json{{"type", "updateSuggestions"}, {"suggestions", all}}.dump());
    device.Advance(1);
    auto names = [&] {
        std::string order;
        for (auto& suggestion : room->Suggestions().Get()) order += suggestion->level->name;
        return order;
    };
    Vector2 secondDown = device.Find(Assets::XMark.Get()).Place().Bounds().Center() - Vector2{0, 120};
    device.Tap(secondDown + Vector2{0, 260});
    device.Tap(secondDown);
    EXPECT_EQ(names(), "231") << "the finger may follow what it moves";

    device.Advance(2);  // the server has confirmed nothing, so the old order is back
    TapTwice(Assets::XMark.Get());
    TapTwice("Lock");
    device.Advance(1);
    device.TapOn("Lock");
    device.TapOn("Clear");  // not a new button, so it reacts at once
    room->SendResetScoreboard();
    std::string types;
    device.WaitUntil([&] {
        for (auto& command : server.rooms.TakeCommands()) types += command["type"].get<std::string>() + " ";
        return types.contains("resetScoreboard");
    });
    EXPECT_EQ(types, "swapSuggestions swapSuggestions removeSuggestion updateIsSuggestionsLocked updateIsSuggestionsLocked "
                     "clearSuggestions resetScoreboard ");
}

TEST_F(RoomsTest, ATapIsNotLostToTheAnswerToTheLastOne) {
    EnterInSilence();
    Tap(Assets::Play.Get());
    server.Hold("/vantrel/levels/one");
    auto now = server.rooms.Snapshot("r1");
    now["status"] = "preparing";
    now["level"] = {{"address", server.Address()}, {"name", "one"}};
    now["userStatuses"][0]["status"] = "skipped";
    room->Receive(now.dump());
    device.Advance(1);
    device.TapOn("Start");
    device.Advance(0.5);
    room->Receive(R"({"type":"updateStatus","status":"playing"})");  // resets the statuses of players who skipped
    device.TapOn("Finish");
    EXPECT_EQ(room->Status().Get(), Clients::Multiplayer::RoomStatus::Selecting);
}

TEST_F(RoomsTest, WhatIsMeantForOneStepOfARoundDoesNotReachTheNext) {
    Testing::ContentServer game(Testing::Content::FromPackage(SampleGame::File()));
    Arrive();
    Tap(Assets::Chat.Get());
    Tap(Assets::Play.Get());
    server.rooms.TakeCommands();
    Tap("Confirm");
    EXPECT_TRUE(server.rooms.TakeCommands().empty()) << "there is no level";

    room->SendUpdateLevel(Core::Vil{game.Address(), level->name});
    WaitUntilRoom([&](auto& now) { return now["level"].is_object(); });
    device.WaitFor(level->title);
    TapTwice("Confirm");
    WaitUntilRoom([&](auto& now) { return now["status"] == "preparing"; });
    EXPECT_EQ(server.rooms.Snapshot("r1")["userStatuses"][0]["status"], "waiting") << "tapped twice";

    // A question closes when somebody else has decided it, or when this player may no longer decide it.
    const char *start = "Are you sure to start?\n\nPlayers that are still preparing will be forced to skip.", *tip = "Tip";
    Tap("Ready");
    EXPECT_TRUE(device.Shows(tip));
    room->SendStartPlaying();
    WaitUntilRoom([&](auto& now) { return now["status"] == "playing"; });
    EXPECT_FALSE(device.Shows(tip));
    room->SendFinishPlaying();
    room->SendConfirmLevel();
    WaitUntilRoom([&](auto& now) { return now["status"] == "preparing"; });
    Tap("Start");
    EXPECT_TRUE(device.Shows(start));
    server.rooms.Say({{"type", "updateMaster"}, {"master", nullptr}});
    device.WaitUntil([&] { return !device.Shows(start); });
}

TEST_F(RoomsTest, ARoundThatCannotBePlayedHereGoesOnWithoutThisPlayer) {
    auto content = Testing::Content::FromPackage(SampleGame::File());
    content.ForgetHashes();  // so that every file is requested
    Testing::ContentServer game(content);
    EnterToPlay(game);
    // Each file is requested until it has been received once.
    std::string program = level->engine->playData->url.ToStd(), skin = level->engine->skin->data->url.ToStd();
    auto leaveLoading = [&](const std::string& file, auto leave) {
        device.WaitUntil([&] { return game.Held() == 1; });
        device.Advance(1.5);
        leave();
        device.WaitUntil([&] { return game.Held() == 0; });  // otherwise the next file would be requested
        game.Release(file);
    };
    auto openSettings = [&] {
        device.WaitUntil([&] { return game.Held() == 1; });
        device.Advance(1.5);
        Tap(Assets::VantrelLeft.Get());
        Tap("Settings");
    };
    struct Case {
        const char* name;
        std::function<void()> before, then;
    };
    const Case cases[] = {
        {"broken", [&] { game.ServeNext(program, {200, "no program"}); },
            [&] {
                device.WaitFor("Error");  // the room has a button of the same name
                WaitAndTap("Cancel");
            }},
        {"broken behind the settings", [&] { game.Hold(program); },
            [&] {
                openSettings();
                game.ServeNext(program, {200, "no program"});
                game.Release(program);
                device.WaitFor("Error");
                WaitAndTap("Cancel");
            }},
        {"left by the back key", [&] { game.Hold(program); },
            [&] { leaveLoading(program, [&] { device.PressKey(Loop::Key::Escape); }); }},
        {"over while the level loads", [&] { game.Hold(program); },
            [&] {
                leaveLoading(program, [&] {
                    room->SendFinishPlaying();
                    WaitUntilRoom([&](auto& now) { return now["status"] == "selecting"; });
                });
                device.WaitFor("You are selecting...");
            }},
        {"left by the button", [&] { game.Hold(skin); },
            [&] { leaveLoading(skin, [&] { device.TapOn(Assets::AngleLeft.Get()); }); }},
        {"ready behind a question of the settings", [&] { game.Hold(skin); },
            [&] {
                openSettings();
                Spawn(UI::Popup::ShowErrorCancel([] { return Dep<String>("About a setting"); }));
                game.Release(skin);
                WaitUntilRoom([&](auto& now) { return now["userStatuses"][0]["status"] == "waiting"; });
                Tap("Cancel");
            }},
        {"playing alone",
            [&] {
                Tap(level->title);
                WaitAndTap("Play");
                WaitAndTap("Confirm");
                for (const char* tip : {"Cancel", "Cancel"}) WaitAndTap(tip);
                device.WaitUntil([&] { return std::ranges::count(device.Texts(), level->title) == 0; });
                device.Advance(3);
                Tap(Assets::Menu.Get());  // paused, since the level would be over before the server has answered
                Spawn(UI::Popup::ShowErrorCancel([] { return Dep<String>("About another play"); }));
                device.Advance(1);
            },
            [] {}},
    };
    for (auto& [name, before, then] : cases) {
        SCOPED_TRACE(name);
        Spawn(room->Open(Routing::RoomTab::Play));
        room->SendConfirmLevel();
        WaitUntilRoom([&](auto& now) { return now["status"] == "preparing"; });
        room->SendUserReady();
        WaitUntilRoom([&](auto& now) { return now["userStatuses"][0]["status"] == "ready"; });
        before();
        server.rooms.TakeCommands();
        room->SendStartPlaying();
        then();
        EXPECT_EQ(AwaitCommand("updateUserStatus")["status"], "waiting");
        room->SendFinishPlaying();
        WaitUntilRoom([&](auto& now) { return now["status"] == "selecting"; });
    }
    EXPECT_TRUE(device.Shows("About another play"));
}

TEST_F(RoomsTest, NobodyWaitsForWhoHasMissedTheRoundOrItsLevel) {
    server.rooms.isQuiet = true;
    Enter();
    device.WaitFor("Connected.");
    device.WaitUntil([&] { return !server.rooms.Snapshot("r1")["users"].empty(); });
    auto now = server.rooms.Snapshot("r1");
    now["status"] = "playing";
    now["level"] = {{"address", server.Address()}, {"name", "gone"}};
    now["userStatuses"][0]["status"] = "ready";
    server.rooms.Say(now);
    EXPECT_EQ(AwaitCommand("updateUserStatus")["status"], "waiting") << "the round has begun before";

    WaitAndTap("Cancel");
    server.rooms.Say({{"type", "startRound"}, {"state", "r"}, {"seed", 0.5}});
    EXPECT_EQ(AwaitCommand("updateUserStatus")["status"], "waiting") << "there is no level";
}

TEST_F(RoomsTest, WhatFailedBehindAnotherTabIsLoadedWhenThePlayerComesBack) {
    auto content = Testing::Content::FromPackage(SampleGame::File());
    content.ForgetHashes();
    Testing::ContentServer game(content);
    Display::SetSize(800, 1422);
    Arrive();
    auto next = SampleGame().Levels()[1];
    const std::tuple<Shared<Core::LevelItem>, std::string, String> cases[] = {
        {level, level->engine->configuration->url.ToStd(), "Level Speed"},
        {next, "/vantrel/levels/" + next->name.ToStd(), next->title},
    };
    for (auto& [chosen, failing, shown] : cases) {
        Tap(Assets::Chat.Get());
        game.ServeNext(failing, {500, "{}"});
        game.TakeLines();
        room->SendUpdateLevel(Core::Vil{game.Address(), chosen->name});
        device.WaitUntil([&] { return std::ranges::any_of(game.TakeLines(), [&](auto& line) { return line.contains(failing); }); });
        device.Advance(1);
        Tap(Assets::Play.Get());
        device.WaitUntil([&] { return device.Shows(shown) || device.Shows("Retry"); });
        if (device.Shows("Retry")) device.WaitAndTap("Retry");  // on a busy machine the answer comes only now
        device.WaitFor(shown);
    }
}

TEST_F(RoomsTest, AnOptionIsSentOnceTheFingerHasRested) {
    Testing::ContentServer game(Testing::Content::FromPackage(SampleGame::File()));
    Display::SetSize(800, 1422);
    EnterToPlay(game);
    WaitAndTap("Level Speed");
    Vector2 finger = device.Find(Assets::AngleRight.Get()).Place().Bounds().Center() - Vector2{60, 0};
    server.rooms.TakeCommands();
    device.Press(finger);
    for (int i = 0; i < 8; ++i) {
        finger.x -= 10;
        device.Move(finger);
        device.Advance(0.25);
    }
    EXPECT_TRUE(server.rooms.TakeCommands().empty());
    device.Release();
    auto sent = AwaitCommand("updateLevelOption")["levelOption"];
    EXPECT_EQ(sent["index"], 0);
    WaitUntilRoom([&](auto& now) { return now["levelOptions"][0] == sent; });
    EXPECT_TRUE(server.rooms.TakeCommands().empty());
    device.WaitUntil([&] { return room->LevelOptions().Get()->Find(0); });
    EXPECT_EQ(*room->LevelOptions().Get()->Find(0), sent["value"].get<float>());

    device.TapOn(Assets::AngleRight.Get());
    device.TapOn(Assets::VantrelLeft.Get());
    device.Advance(0.2);
    device.TapOn("Refresh");
    sent = AwaitCommand("updateLevelOption")["levelOption"];
    WaitUntilRoom([&](auto& now) { return now["levelOptions"][0] == sent; });
    WaitAndTap("Level Speed");

    device.Drag(finger, finger + Vector2{40, 0});
    room->SendConfirmLevel();  // options cannot be changed after this
    WaitUntilRoom([&](auto& now) { return now["status"] == "preparing"; });
    EXPECT_NE(server.rooms.Snapshot("r1")["levelOptions"][0], sent);
}

TEST_F(RoomsTest, TheMusicOfALevelOutlastsNeitherItsPageNorTheRoom) {
    Testing::Content content;
    auto item = content.MakeItem("levels", "loud");
    item["bgm"] = content.AddResource(Wav(std::string(48000 * 4 * 5, 10)));  // all samples are equal
    content.AddItem("levels", item);
    Testing::ContentServer elsewhere(content);
    auto isHeard = [&] {
        device.RunFrame();
        auto sound = device.Heard(device.Time() - 1 / 64.0, device.Time());
        return std::ranges::all_of(sound, [](float sample) { return sample == 0xa0a / 32768.0f; });
    };
    Audio::MenuMusic::Enable();
    device.WaitFor("Body home");
    Handle<Clients::ServerClient> source = New<Clients::CustomServerClient>(nullptr, elsewhere.Address());
    Routes::OpenItem(home, source, {Core::ItemType::Level, "loud", "Loud"});
    device.WaitUntil(isHeard);
    home->BackToHome();
    device.WaitFor("Body home");
    device.Advance(2);
    EXPECT_FALSE(isHeard());

    Arrive();
    room->SendUpdateLevel(Core::Vil{elsewhere.Address(), "loud"});
    device.WaitUntil(isHeard);
    server.rooms.Say({{"type", "updateLevel"}, {"level", nullptr}});
    device.WaitFor("No level selected");
    room->Leave();
    device.WaitUntil([] { return !Clients::IsInRoom(); });
    device.Advance(2);
    EXPECT_FALSE(isHeard());
}

TEST_F(RoomsTest, EachTabShowsTheRoomAndChangesIt) {
    Arrive();
    EXPECT_TRUE(device.Shows("Tip: switch between tabs"));
    Tap(Assets::Chat.Get());
    WaitAndTap("Glhf");
    device.WaitFor("Good luck, have fun!");
    Tap(Assets::Suggestions.Get());
    WaitAndTap("Lock");
    device.WaitFor("Unlock");
    Tap(Assets::Scoreboard.Get());
    device.WaitFor("Reset");
    Tap(Assets::Room.Get());
    device.WaitFor("Players");
    Tap(Assets::Play.Get());
    EXPECT_THAT(device.Texts(), testing::Not(Contains("Tip: switch between tabs")));

    Testing::ContentServer game(Testing::Content::FromPackage(SampleGame::File()));
    room->SendUpdateLevel(Core::Vil{game.Address(), level->name});
    Tap(Assets::Chat.Get());
    device.WaitFor(Join("Level changed to ", level->title, "."));
}

TEST_F(RoomsTest, OnlySuggestionsThatAreSeenAreAskedFor) {
    Testing::ContentServer elsewhere{Testing::Content()};
    Arrive();
    Tap(Assets::Chat.Get());
    Tap(Assets::Suggestions.Get());
    Testing::Json all = Testing::Json::array();
    for (int i = 0; i < 100; ++i) {
        all.push_back({{"userId", "u"}, {"level", {{"address", elsewhere.Address()}, {"name", std::to_string(i)}}}});
    }
    server.rooms.Say({{"type", "updateSuggestions"}, {"suggestions", all}});
    std::multiset<std::string> asked;
    auto listen = [&] {
        for (auto& line : elsewhere.TakeLines()) asked.insert(line);
        return asked.size();
    };
    device.WaitUntil([&] { return listen() > 0; });
    device.Advance(1);
    std::swap(all[0], all[1]);
    server.rooms.Say({{"type", "updateSuggestions"}, {"suggestions", all}});
    device.WaitUntil([&] { return room->Suggestions().Get()[0]->level->name == "1"; });
    device.Advance(1);
    EXPECT_LT(listen(), 10u);
    EXPECT_EQ(std::set(asked.begin(), asked.end()).size(), asked.size()) << "what has been asked for is known";
    Tap(Assets::Chat.Get());
    Tap(Assets::Suggestions.Get());
    device.WaitUntil([&] { return !elsewhere.TakeLines().empty(); });  // the server may only have been busy
}

TEST_F(RoomsTest, ALevelThatCannotBeAskedForCountsAsMissing) {
    struct Tab final : Routes::TabScreen {
        using TabScreen::TabScreen, TabScreen::GetLevel;
        Handle<Draw::Texture> MenuIcon() override { return nullptr; }
        Task<Routing::RouteContent> Setup() override { co_return Routing::RouteContent(); }
    };
    Arrive();
    auto tab = New<Tab>(room);
    auto missing = tab->GetLevel({"nowhere", "one"});
    device.WaitUntil([&] { return missing.Value().has_value(); });
    EXPECT_FALSE(*missing.Value());
}

TEST_F(RoomsTest, TheMasterChangesTheRoomAndWhoIsInIt) {
    Arrive();
    server.rooms.isQuiet = true;
    auto ben = SignForBen();
    server.rooms.Say({{"type", "addUser"}, {"user", ben}});
    Tap(Assets::Room.Get());
    device.WaitFor("Ben#0043");
    device.Advance(1);
    for (bool isBlocked : {true, false}) {
        TapTwice((isBlocked ? Assets::AddToBlacklist : Assets::RemoveFromBlacklist).Get());
        EXPECT_EQ(device.Shows("Ben#0043"), !isBlocked);
    }

    WaitAndTap("Edit");
    Tap("Scores don't count");
    device.Tap(device.Find(Assets::Undo.Get()).Place().Bounds().Center() - Vector2{110, 0});  // the switch beside this icon
    Tap("Confirm");
    EXPECT_EQ(AwaitCommand("updateOptionValues")["optionValues"], "type=room&relaxed=1");

    // Ben's row is the last, so its buttons are the ones that are found. They stay the same when Ben becomes lead.
    room->Receive(R"({"type":"updateLead","lead":"8"})");
    Tap(Assets::ReportUser.Get());
    EXPECT_THAT(device.Texts(), Contains("Report player Ben#0043:"));
    Tap("Confirm");
    WaitAndTap("Confirm");
    auto report = AwaitCommand("reportUser");
    EXPECT_EQ(report["userId"], "8");
    EXPECT_EQ(report["optionValues"], "type=report");

    // Each change shows at once, and is taken back if the server does not confirm it.
    const std::tuple<Handle<Draw::Texture>, const char*, const char*> cases[] = {
        {Assets::XMark, "Are you sure to kick Ben#0043?", "Ben#0043"},
        {Assets::Master, "Are you sure to change room master to Ben#0043?", "Edit"},
    };
    for (auto& [icon, question, gone] : cases) {
        device.WaitFor(gone);
        device.Advance(1);
        Tap(icon);
        EXPECT_THAT(device.Texts(), Contains(question));
        device.TapOn("Confirm");
        device.Advance(0.5);
        EXPECT_THAT(device.Texts(), testing::Not(Contains(gone)));
    }
    device.WaitFor("Edit");
    device.Advance(1);
    Tap(Assets::XMark.Get());
    server.rooms.Say({{"type", "removeUser"}, {"user", ben}});
    device.WaitUntil([&] { return !device.Shows(std::get<1>(cases[0])); });
    server.rooms.Say({{"type", "addUser"}, {"user", ben}});
    device.WaitFor("Ben#0043");
    for (auto [master, isOwn] : {std::pair("8", false), std::pair("7", true)}) {
        server.rooms.Say({{"type", "updateMaster"}, {"master", master}});
        device.WaitUntil([&] { return (std::ranges::count(device.Texts(), "Edit") == 1) == isOwn; });
    }
    WaitAndTap("Edit");
    server.rooms.Say({{"type", "updateMaster"}, {"master", "8"}});
    device.WaitUntil([&] { return !room->IsOwn(room->Master().Get()); });
    Tap("Confirm");  // too late: Ben is master
    device.Advance(1);

    Tap(Assets::ReportUser.Get());
    Disconnect();
    Tap("Confirm");
    WaitAndTap("Confirm");
    server.Release("/room");
    EXPECT_EQ(AwaitCommand("reportUser")["userId"], "8") << "although the line was broken";
    EXPECT_TRUE(server.rooms.TakeCommand("updateOptionValues").is_null());
}
