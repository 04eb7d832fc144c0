// A stay in a room, from entering to leaving, on a server of the test's own.
#include "Clients/Multiplayer/RoundMultiplayerClient.h"

#include <gtest/gtest.h>

#include "Assets/Assets.h"
#include "Routing/Screens.h"
#include "shell/Routing/RoutingFixture.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Clients::Multiplayer;
using Testing::SocketLine;

namespace {

class RoundMultiplayerClientTest : public testing::Test {
protected:
    using State = MultiplayerClientState;
    StartedApp app;
    Device& device = app.device;
    Testing::RoomServer& rooms = app.hosts.server.rooms;
    Handle<Clients::CustomServerClient> server = New<Clients::CustomServerClient>(nullptr, app.hosts.server.Address());
    Handle<Routing::Router> home;
    std::vector<State> states;

    RoundMultiplayerClientTest() {
        constexpr const char* Names[] = {"Play", "Chat", "Suggestions", "Scoreboard", "Room"};
        for (size_t i = 0; i < 5; ++i) {
            Routing::GetScreens().roomTabs[i] = [=](auto&) { return New<Routing::SmallRoute>(Names[i]); };
        }
        app.hosts.SignIn();
        home = New<Routing::MainRouter>()->Activate()->Push([] { return New<Routing::SmallRoute>("Home"); });
        device.WaitFor("Body Home");
        device.Advance(1);
    }

    Clients::RoomPlace Join() {
        auto joining = server->JoinRoom("r1", "Our room", nullptr, {}, {});
        device.WaitUntil([&] { return joining.IsDone(); });
        return joining.Result();
    }
    Handle<RoundMultiplayerClient> Enter(Clients::RoomPlace place) {
        auto client = New<RoundMultiplayerClient>(server, std::move(place));
        home->Deactivate();
        device.Advance(1);
        client->Start([home = home] { home->Activate(); });
        client->BuildWithin([&] { Watch(client->State(), [this](State state) { states.push_back(state); }); });
        return client;
    }
    Handle<RoundMultiplayerClient> Enter() {
        auto client = Enter(Join());
        Await(client, State::Connected);
        return client;
    }
    void Await(const Handle<RoundMultiplayerClient>& client, State state) {
        device.WaitUntil([&] { return client->State().Get() == state; });
    }
    void AwaitHome() {
        device.WaitFor("Body Home");
        device.WaitUntil([&] { return !Clients::IsInRoom(); });
    }
    Testing::Json AwaitCommand(const char* type) {
        Testing::Json found;
        device.WaitUntil([&] { return !(found = rooms.TakeCommand(type)).is_null(); });
        return found;
    }
    static int CountConnections(const RoomReplica& room) {
        return static_cast<int>(std::ranges::count_if(room.ChatMessages().Get(), [](const ChatLine& line) {
            auto* news = std::get_if<SystemChatMessage>(&line);
            return news && news->kind == SystemChatMessage::Connected && !news->profile;
        }));
    }
    static constexpr const char* Fatal = "A fatal error has occurred with the multiplayer room.\n\nPlease contact server owner to report the problem.";
    static constexpr const char* NotConnected =
        "Failed to connect to room \"Our room\".\n\nPlease check your internet connection and try again, or contact server "
        "owner to report the problem.";
};

}  // namespace

TEST_F(RoundMultiplayerClientTest, PlayersComeAndGo) {
    int live = 0;
    for (bool isFirst : {true, false}) {  // the first time creates objects that stay
        states.clear();
        auto client = Enter();
        EXPECT_EQ(states, (std::vector{State::Loading, State::Connected}));
        EXPECT_EQ(app.hosts.server.Requests().back().Header("vantrel-room-session"), isFirst ? "rs1" : "rs2");
        EXPECT_EQ(CountConnections(*client), 1);
        EXPECT_TRUE(Clients::IsInRoom());
        device.WaitFor("Body Play");
        device.WaitFor("Connected.");
        device.Advance(1);

        device.TapOn(Assets::Suggestions.Get());
        device.WaitFor("Body Suggestions");
        device.Advance(1);
        device.TapOn(Assets::AngleLeft.Get());
        AwaitHome();
        device.Advance(1);
        device.WaitUntil([&] { return rooms.Snapshot("r1")["users"].empty(); });
        client = nullptr;
        device.Advance(1);
        if (isFirst) live = Reactivity::CellBase::Live();
        else EXPECT_EQ(Reactivity::CellBase::Live(), live);
    }
}

TEST_F(RoundMultiplayerClientTest, OnlyWholeTextsCount) {
    rooms.isQuiet = true;
    auto client = Enter(Join());
    Await(client, State::Loading);
    rooms.Say({{"type", "updateTitle"}, {"title", "Too early"}});
    Testing::Json snapshot = rooms.Snapshot("r1");
    snapshot["title"] = std::string(9998, 'x') + "é" + std::string(10000, 'y');
    std::string text = snapshot.dump();
    size_t letter = text.find("é");
    rooms.Send(SocketLine::Frame(SocketLine::Text, text.substr(0, 1), false) +
        SocketLine::Frame(SocketLine::Continuation, text.substr(1, letter), false) + SocketLine::Frame(SocketLine::Ping, "?") +
        SocketLine::Frame(SocketLine::Continuation, text.substr(letter + 1)) + SocketLine::Frame(SocketLine::Binary, "\x01"));
    Await(client, State::Connected);
    EXPECT_EQ(client->Title().Get(), snapshot["title"].get<std::string>());

    rooms.Send(std::string("\x81\x7f\x40\0\0\0\0\0\0\0", 10));  // the beginning of a very long text
    device.WaitFor(Fatal);
    AwaitHome();
}

TEST_F(RoundMultiplayerClientTest, WhatTheServerMayNotSayEndsTheStay) {
    rooms.isQuiet = true;
    auto client = Enter(Join());
    Await(client, State::Loading);
    rooms.Say({{"type", "UpdateTitle"}, {"title", "x"}});
    device.WaitFor(Fatal);
    AwaitHome();
    device.Advance(1);
    device.TapOn("Cancel");
    client->SendClearSuggestions();  // by a screen that is still there
    device.Advance(1);
}

TEST_F(RoundMultiplayerClientTest, AFloodOfEventsLeavesFramesTheirTime) {
    auto client = Enter();
    int count = 0;
    client->BuildWithin([&] {
        Watch(client->Title(), [&] {
            ++count;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        });
    });
    constexpr int All = 40;
    std::string flood;
    for (int i = 1; i <= All; ++i) {
        flood += SocketLine::Frame(SocketLine::Text, Testing::Json{{"type", "updateTitle"}, {"title", std::to_string(i)}}.dump());
    }
    rooms.Send(flood + SocketLine::Frame(SocketLine::Close, "\x03\xe8"));
    device.WaitUntil([&] { return count > 0; });
    EXPECT_LT(count, All / 2);
    AwaitHome();
    EXPECT_EQ(count, All) << "what came before the end still counts";
}

TEST_F(RoundMultiplayerClientTest, ABrokenLineIsMended) {
    auto client = Enter();
    auto say = [&](const char* words) {
        client->SendAddChatMessage(TextChatMessage({.userId = client->userId}, {.value = words}));
        return AwaitCommand("addChatMessage")["nonce"].get<int>();
    };
    EXPECT_EQ(say("Hello"), 1);
    states.clear();
    rooms.Break();
    Await(client, State::Reconnecting);
    client->SendConfirmLevel();       // dropped, since the round may have changed by then
    client->SendUserCancelPlaying();  // there is no round
    client->SendUpdateLevel(Core::Vil{"a", "one"});
    client->SendUpdateLevelOption(2, 0.5f);
    client->SendAddSuggestion(Core::Vil{"a", "two"});
    Await(client, State::Connected);
    EXPECT_EQ(states, (std::vector{State::Reconnecting, State::Loading, State::Connected}));
    EXPECT_EQ(CountConnections(*client), 2);
    EXPECT_EQ(app.hosts.server.Requests().back().Header("vantrel-room-session"), "rs1");
    std::string types;
    device.WaitUntil([&] {
        for (auto& command : rooms.TakeCommands()) types += command["type"].get<std::string>() + " ";
        return types.contains("addSuggestion");
    });
    EXPECT_EQ(types, "updateLevel updateLevelOption addSuggestion ");
    EXPECT_EQ(say("Again"), 2);
    device.WaitUntil([&] { return std::get_if<UserChatMessage>(&client->ChatMessages().Get()[0]) != nullptr; });

    size_t requests = app.hosts.server.Requests().size();
    rooms.Send(SocketLine::Frame(SocketLine::Close, "\x03\xe8"));
    device.WaitFor("You have been disconnected from the multiplayer room.");
    AwaitHome();
    device.Advance(1);
    EXPECT_EQ(app.hosts.server.Requests().size(), requests);
}

TEST_F(RoundMultiplayerClientTest, ALineThatKeepsBreakingIsMendedLessAndLessOften) {
    auto client = Enter();
    app.hosts.server.TakeLines();
    device.WaitUntil([&, end = device.Time() + 60] {
        if (client->State().Get() != State::Reconnecting) rooms.Break();
        return device.Time() > end;
    });
    EXPECT_LT(app.hosts.server.TakeLines().size(), 10u);

    Await(client, State::Connected);
    device.Advance(60);
    rooms.Break();
    Await(client, State::Reconnecting);
    double start = device.Time();
    device.WaitUntil([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));  // the server needs real time
        return client->State().Get() == State::Connected;
    });
    EXPECT_LT(device.Time(), start + 15) << "it had held for a while";
}

TEST_F(RoundMultiplayerClientTest, AnAttemptThatNobodyAnswersIsFollowedByAnother) {
    auto& server = app.hosts.server;
    server.Hold("/room");
    auto client = Enter(Join());
    for (int i = 1; i <= 3; ++i) {
        device.WaitUntil([&] { return server.Held() == 1 && server.HungUp() == i - 1; });
        device.Advance(10);
    }
    server.Release("/room");
    Await(client, State::Connected);
}

TEST_F(RoundMultiplayerClientTest, WhoCannotConnectMayTryAgain) {
    Handle<Routing::Route> play;
    Routing::GetScreens().roomTabs[0] = [&](auto&) { return play = New<Routing::SmallRoute>("Play"); };
    for (auto [url, session] : {std::pair("ws://127.0.0.1:1/room", "s"), std::pair("http://127.0.0.1:1/room", "s"),
             std::pair("ws://127.0.0.1:1/room", "s\r\nHost: elsewhere")}) {
        auto place = Join();
        place.url = url;
        place.session = session;
        auto client = Enter(std::move(place));
        device.WaitFor(NotConnected);
        EXPECT_EQ(client->State().Get(), State::Connecting);
        device.Advance(1);
        device.TapOn("Retry");
        Await(client, State::Reconnecting);
        device.Advance(1);
        device.WaitFor(NotConnected);
        play->router->Deactivate();  // for the play that was about to begin
        device.Advance(1);
        device.TapOn("Cancel");
        device.Advance(1);
        EXPECT_TRUE(Clients::IsInRoom());
        play->router->Activate();
        AwaitHome();
        device.Advance(1);
    }
}

TEST_F(RoundMultiplayerClientTest, WhoOpensAnotherTabJustThenIsStillAsked) {
    Handle<Routing::Route> play;
    Routing::GetScreens().roomTabs[0] = [&](auto&) { return play = New<Routing::SmallRoute>("Play"); };
    for (int frames : {0, 1, 2}) {  // before the question appears
        auto place = Join();
        place.url = "http://127.0.0.1:1/room";  // fails at once
        play = nullptr;
        auto client = Enter(std::move(place));
        device.WaitUntil([&] { return play && play->router && play->router->IsActive() && !play->router->IsInTransition(); });
        for (int i = 0; i < frames; ++i) device.RunFrame();
        play->router->Deactivate();
        device.Advance(1);
        play->router->Activate();
        device.WaitFor(NotConnected);
        device.Advance(1);
        device.TapOn("Cancel");
        AwaitHome();
        device.Advance(1);
    }
}

TEST_F(RoundMultiplayerClientTest, OwnChangesShowAtOnceAndEndAfterASecondWithoutAnAnswer) {
    auto client = Enter();
    auto vil = [&](const char* name) { return Shared(Core::Vil{"a", name}); };
    for (auto* name : {"A", "B", "C"}) client->SendAddSuggestion(vil(name));
    auto names = [&] {
        std::string all;
        for (auto& suggestion : client->Suggestions().Get()) all += suggestion->level->name;
        return all;
    };
    device.Advance(2);
    device.WaitUntil([&] { return names() == "ABC"; });  // this time from the server
    rooms.isQuiet = true;

    auto one = [&](const char* name) { return Shared(Suggestion{client->userId, vil(name)}); };
    client->SendSwapSuggestions(one("A"), one("B"));
    client->SendSwapSuggestions(one("A"), one("C"));
    EXPECT_EQ(names(), "BCA") << "each builds on the one before";
    client->SendUpdateAutoExit(AutoExit::Pass);
    int notices = 0;
    Watch(client->GetAutoExit(), [&] { ++notices; });
    client->Receive(R"({"type":"updateAutoExit","autoExit":"pass"})");
    device.Advance(63 / 64.0);
    EXPECT_EQ(names(), "BCA");
    device.RunFrame();
    EXPECT_EQ(names(), "ABC");
    EXPECT_EQ(client->GetAutoExit().Get(), AutoExit::Pass) << "confirmed";
    EXPECT_EQ(notices, 0);

    // Each command is sent in its turn, as one text.
    std::string types;
    device.WaitUntil([&] {
        for (auto& command : rooms.TakeCommands()) types += command["type"].get<std::string>() + " ";
        return types.contains("updateAutoExit");
    });
    EXPECT_TRUE(types.ends_with("swapSuggestions swapSuggestions updateAutoExit ")) << types;
}

TEST_F(RoundMultiplayerClientTest, ARoundIsPlayedInPeace) {
    auto client = Enter();
    client->SendUpdateLevel(Core::Vil{"a", "one"});
    client->SendConfirmLevel();
    client->SendUserReady();
    client->SendStartPlaying();
    device.WaitUntil([&] { return client->CurrentRound().Get().has_value(); });
    RoundData round = *client->CurrentRound().Get();
    auto isOver = client->TryBegin();
    EXPECT_FALSE(isOver->IsCancelled());
    EXPECT_FALSE(client->TryBegin());
    device.Advance(1);
    device.TapOn(Assets::Chat.Get());
    device.WaitFor("Body Chat");
    device.Advance(1);
    auto focus = client->TryFocus();
    device.WaitUntil([&] { return focus.IsDone(); });
    EXPECT_TRUE(focus.Result());
    device.WaitFor("Body Play");

    client->SendStartGameplay(round.state, nullptr);
    client->Suspend();
    rooms.Say({{"type", "updateTitle"}, {"title", "Unheard"}});
    Await(client, State::Suspended);
    device.Advance(1);
    rooms.Break();
    device.WaitUntil([&] { return rooms.Snapshot("r1")["users"].empty(); });
    client->Resume();
    client->SendFinishGameplay(round.state, GameplayResult{.arcadeScore = 5});
    device.WaitUntil([&] { return client->Results().Get()->Has(client->userId); });
    EXPECT_EQ(client->Title().Get(), "r1");
    EXPECT_EQ(client->ScoreboardSections().Get()[0]->scores[0]->value, "5");

    client->Receive(R"({"type":"updateStatus","status":"preparing"})");
    EXPECT_TRUE(isOver->IsCancelled());
    client->Receive(Testing::Json{{"type", "startRound"}, {"state", round.state}, {"seed", 0.5}}.dump());
    client->SendUserReady();
    EXPECT_EQ(*client->UserStatuses().Get()->Find(client->userId), UserStatus::Ready);
    EXPECT_FALSE(client->TryBegin()) << "the server goes on without this player";
    Testing::Json ready{{"userId", client->userId.ToStd()}, {"status", "ready"}};
    client->Receive(Testing::Json{{"type", "updateUserStatus"}, {"userStatus", ready}}.dump());
    EXPECT_TRUE(client->TryBegin()) << "a server may call all its rounds the same";
}
