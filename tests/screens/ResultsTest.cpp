// The screens that follow a play.
#include <gmock/gmock.h>

#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Assets/Assets.h"
#include "Canvas/GlowSystem.h"
#include "Results/Results.h"
#include "Routing/Layout.h"
#include "Routing/MainRouter.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "loop/Display.h"
#include "runtimes/Level/PlayFixture.h"
#include "support/FullDisk.h"
#include "support/Rows.h"
#include "support/SampleGame.h"
#include "text/ShownText.h"

using namespace Vantrel;
using namespace Vantrel::Tests;

struct ResultsTest : PlayTest {
    Device& device = app.device;
    std::vector<Signal> signals;  // that the result's buttons have given
    explicit ResultsTest(int height = 1422) : PlayTest(800, height) {
        Settings::SettingsSystem::RemoveTip("LevelPlayResult");
    }
    // What a small level needs for its result: the name and pictures of a sample level.
    LevelPlaySetup MakeSetup(const SmallLevel& small) {
        if (!source) {
            auto known = SampleGame().MakeSetup(SampleGame().Levels()[0]);
            item = *known.level;
            source = known.client;
        }
        auto setup = small.Setup();
        setup.level = item;
        setup.client = source;
        return setup;
    }
    Core::LevelItem item;
    Handle<Clients::ServerClient> source;

    bool ShowsPart(const char* part) {
        return std::ranges::any_of(device.Texts(), [part](auto& text) { return text.View().contains(part); });
    }
    Handle<Routing::Router> Open() {
        return New<Routing::MainRouter>()->Activate()->Push([this] {
            return Routes::PlayResult(play)->OnNext([this](Signal signal) { signals.push_back(signal); });
        });
    }
};

// A play that was left after 14 of its 20 notes. There are two kinds of notes, with a red and a blue icon: red ones were hit
// late, and blue ones early.
struct ResultWalkTest : ResultsTest {
    ResultWalkTest() : ResultsTest(1800) {}  // all graphs are on the screen at once

    void Play() {
        std::string rules = "Execute(Set(2004, 0, 1000), Set(2004, 1, 500), Set(2004, 2, 250)";
        int index = 0;
        for (int bound : {-20, 20, -50, 50, -100, 100, -10, 30, -40, 60, -80, 120}) {
            rules += Format(", Set(2003, {0}, {1})", index++, bound).ToStd();
        }
        rules += ")";
        level.AddArchetype({.name = "Rules", .hasInput = false, .preprocess = rules.c_str()});
        level.AddArchetype({.name = "Hit", .imports = {"time", "judgment", "accuracy", "bucket"},
            .updateSequential = "If(GreaterOr(Get(1001, 0), Get(4001, 0)), Execute(Set(4005, 0, Get(4001, 1)), Set(4005, 1, Get(4001, 2)), "
                "Set(4005, 2, Get(4001, 3)), Set(4005, 3, Multiply(Get(4001, 2), 1000)), Set(4004, 0, 1)), 0)"});
        level.AddEntity("Rules");
        float time = 0;
        auto hit = [&](int count, float judgment, float accuracy, float bucket) {
            for (int i = 0; i < count; ++i) {
                time += 0.02f;
                level.AddEntity("Hit", {{"time", time}, {"judgment", judgment}, {"accuracy", accuracy}, {"bucket", bucket}});
            }
        };
        enum { Miss, Perfect, Great, Good };
        hit(3, Perfect, 0.01f, 0), hit(2, Great, 0.03f, 0), hit(1, Perfect, -0.005f, 1), hit(1, Good, 0.07f, 0);
        hit(1, Perfect, -0.005f, 1), hit(1, Great, -0.03f, 1), hit(3, Good, -0.06f, 1), hit(2, Miss, 1, -1);
        time = 100;
        hit(6, Perfect, 0, 0);
        using Configuration = Core::EngineConfiguration;
        level.options = {Configuration::ToggleOption({.name = "Mirror", .standard = true}),
            Configuration::ToggleOption({.name = "Sounds", .standard = true})};
        Configurations::Engine::Option({}, *SampleGame().Levels()[0], "Mirror", false).Set(true);
        for (Color color : {Red, Blue}) level.AddSprite(color);

        auto setup = MakeSetup(level);
        item.artists = "Lamplighters";
        setup.level = item;
        auto engine = *setup.engine;
        auto bucket = [](float sprite, const char* unit) -> Shared<Core::EngineDataBucket> {
            return Core::EngineDataBucket{{Core::EngineDataBucket::Sprite{.id = sprite, .w = 2, .h = 2}}, unit};
        };
        engine.buckets = {bucket(0, "{0} red"), bucket(1, "{0} blue")};
        setup.engine = engine;
        Start(std::move(setup));
        AdvanceTo(1);
        using enum Loop::PointerEvent::Phase;
        for (auto phase : {Down, Cancel}) {
            for (int finger : {1, 2}) Loop::Push({device.Time(), Loop::PointerEvent{phase, finger, {5, 5}}});
            device.RunFrame();
        }
        play->Runtime::Stop();
        Open();
    }
    // The number behind a title, and its share.
    std::string Read(const char* title) { return ReadAfter(device, title, 2); }
    // The graphs are bright on a dark ground.
    bool IsBright(const Draw::Picture& picture, float x, float y) {
        return picture.pixels[(static_cast<size_t>(y) * picture.width + static_cast<size_t>(x)) * 4] > 140;
    }
    // Which of the first 14 bars cover a height above the graph's lower end, where its total stands.
    std::string ReadBars(const char* total, float height) {
        Rect label = device.Find(total).Place().Bounds();
        auto picture = device.TakePicture();
        std::string bars;
        for (int i = 0; i < 14; ++i) bars += IsBright(picture, 95 + 20.0f * i, label.y + 55 + height) ? '#' : '.';
        return bars;
    }
    void TapOnColor(Color color) {
        std::optional<Vector2> found;
        device.WaitUntil([&] {
            auto picture = device.TakePicture();
            for (size_t i = 0; i < picture.pixels.size() && !found; i += 4) {
                auto is = [&](size_t channel, float part) { return picture.pixels[i + channel] == static_cast<uint8_t>(part * 255); };
                if (!is(0, color.r) || !is(1, color.g) || !is(2, color.b)) continue;
                found = Vector2{static_cast<float>(i / 4 % picture.width), static_cast<float>(i / 4 / picture.width)};
            }
            return found.has_value();
        });
        device.Tap(*found + Vector2{3, 3});
    }

    static constexpr Color Red{1, 0, 0}, Blue{0, 0, 1};
};

TEST_F(ResultWalkTest, EachNumberAndGraphIsThatOfThePlay) {
    Play();
    device.WaitFor("Ok");
    EXPECT_TRUE(ShowsPart("There were 1 touch abnormalities"));
    device.WaitAndTap("Ok");
    device.WaitFor("Create");
    device.Advance(1);
    for (auto [title, number] : std::initializer_list<std::pair<const char*, const char*>>{{"Arc Score", "375000, 37.5 %"},
             {"Acc Score", "830000, 83.0 %"}, {"Combo", "6, 30.0 %"}, {"Perfect", "5, 25.0 %"}, {"Great", "3, 15.0 %"},
             {"Good", "4, 20.0 %"}, {"Miss", "2, 10.0 %"}}) {
        EXPECT_EQ(Read(title), number) << title;
    }
    EXPECT_TRUE(device.Shows("Mirror ON")) << "the option that was changed";
    EXPECT_EQ(device.Find(Assets::XMark.Get()).Place().Bounds().Center().y, device.Find("Grade").Place().Bounds().Center().y)
        << "a play that was left has no grade";

    auto open = [&](auto tap) {
        device.WaitFor("Create");
        device.Advance(1);
        device.TapOn(Assets::Graph.Get());
        device.WaitFor("Judgment");
        device.WaitFor("Accuracy");
        device.Advance(1);
        tap();
        device.Advance(1);
    };
    auto close = [&] { device.PressKey(Loop::Key::Escape); };

    open([&] {
        // The first notes were perfect, and a little late.
        auto picture = device.TakePicture();
        auto isBright = [&](const char* graph, float height) {
            return IsBright(picture, 120, device.Find(graph).Place().Bounds().y + 50 + height);
        };
        EXPECT_TRUE(isBright("Judgment", 50) && isBright("Judgment", 220));
        EXPECT_TRUE(!isBright("Accuracy", 50) && isBright("Accuracy", 132) && !isBright("Accuracy", 220));
        device.TapOn("Judgment");
    });
    EXPECT_TRUE(device.Shows("Judgment Graph"));
    EXPECT_EQ(Read("Perfect"), "5, 35.7 %") << "of those that were judged";
    EXPECT_EQ(Read("Great"), "3, 21.4 %");
    EXPECT_EQ(Read("Good"), "4, 28.6 %");
    EXPECT_EQ(Read("Miss"), "2, 14.3 %");
    EXPECT_EQ(ReadBars("20", 10), "##############");
    EXPECT_EQ(ReadBars("20", 100), "############..");
    EXPECT_EQ(ReadBars("20", 170), "######.##.....");
    EXPECT_EQ(ReadBars("20", 300), "###..#.#......");
    device.TapOn("Great");
    device.Advance(0.5);
    EXPECT_EQ(ReadBars("20", 10), "###..###.#####");
    close();

    open([&] { device.TapOn("Accuracy"); });
    EXPECT_TRUE(device.Shows("Accuracy Graph"));
    auto readRows = [&] {
        std::string all;
        for (auto* title : {"Mean", "St Dev", "Min", "Max"}) all += ReadAfter(device, title) + " ";
        return all;
    };
    EXPECT_EQ(readRows(), "-5 39 -60 70 ");
    EXPECT_EQ(ReadBars("14", 166), "#####.#.......") << "late hits are above the middle";
    EXPECT_EQ(ReadBars("14", 144), "........####..");
    device.TapOn("Abs Value");
    device.Advance(0.5);
    EXPECT_EQ(readRows(), "32 24 5 70 ");
    EXPECT_EQ(ReadBars("14", 24), "#####.#.####..");
    close();

    // Each row has its number of hits, and selects the part of the graph that is shown.
    struct Window {
        const char *title, *hits, *least, *most;
    };
    struct Case {
        Color icon;
        std::vector<Window> windows;
        const char* middle;
        float full, empty;  // where there are hits, and where there are only those of the other kind, as fractions of the width
    };
    for (auto& [icon, windows, middle, full, empty] : std::initializer_list<Case>{
             {Red, {{"Good", "1, 16.7 %", "-100 red", "100 red"}, {"Great", "2, 33.3 %", "-50 red", "50 red"},
                       {"Perfect", "3, 50.0 %", "-20 red", "20 red"}}, "0 red", 0.6f, 0.2f},
             {Blue, {{"Good", "3, 50.0 %", "-80 blue", "120 blue"}, {"Great", "1, 16.7 %", "-40 blue", "60 blue"},
                        {"Perfect", "2, 33.3 %", "-10 blue", "30 blue"}}, "20 blue", 0.15f, 0.8f}}) {
        open([&] { TapOnColor(icon); });
        EXPECT_TRUE(device.Shows("Bucket Graph"));
        Rect least = device.Find(windows[0].least).Place().Bounds(), most = device.Find(windows[0].most).Place().Bounds();
        float left = least.x, right = most.Max().x + 5, y = least.y + 70;
        auto picture = device.TakePicture();
        EXPECT_TRUE(IsBright(picture, std::lerp(left, right, full), y));
        EXPECT_FALSE(IsBright(picture, std::lerp(left, right, empty), y));
        for (auto& window : windows) {
            device.TapOn(window.title);
            device.Advance(0.5);
            EXPECT_EQ(Read(window.title), window.hits);
            EXPECT_TRUE(device.Shows(window.least) && device.Shows(window.most)) << window.title;
        }
        EXPECT_FALSE(device.Shows(middle));
        device.Tap({(left + right) / 2, y});
        EXPECT_TRUE(device.Shows(middle)) << "the value under the finger";
        close();
    }
}

TEST_F(ResultWalkTest, AReplayIsNamedAfterThePlayAndByThePlayer) {
    namespace Chosen = Settings::Gameplay;
    Chosen::ReplaySubtitleTemplate.Set("{Grade} {ArcScore} {ArcScore%} {AccScore} {AccScore%} {Options}");
    Chosen::ReplayDescriptionTemplate.Set("{Title} {Artists} {Author} {Rating} {Name} {Combo} {Combo%} "
        "{Perfect} {Perfect%} {Great} {Great%} {Good} {Good%} {Miss} {Miss%}");
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Chosen::ReplayCollection.Set("mine");
    for (auto* setting : {&Chosen::AutoSubmitReplay, &Chosen::AutoDeleteSubmittedReplay}) setting->Set(true);
    Chosen::TouchAbnormalityDetection.Set(false);
    Play();
    device.WaitAndTap("Create");
    device.WaitFor("Next");
    device.Advance(1);
    auto change = [&](const char* field, auto act) {
        auto openOrClose = [&] {
            device.TapOn(field);
            device.Advance(0.5);
        };
        openOrClose();
        act();
        openOrClose();
    };
    change("Auto Submit Replay", [&] { device.TapOn(Assets::Undo.Get()); });
    EXPECT_TRUE(!Chosen::AutoSubmitReplay.Value() && Chosen::AutoDeleteSubmittedReplay.Value());
    change("Auto Delete Submitted Replay", [&] { device.TapOn(Assets::Undo.Get()); });
    EXPECT_FALSE(Chosen::AutoDeleteSubmittedReplay.Value());

    change("Title", [&] { device.TapOn(Assets::XMark.Get()); });
    device.TapOn("Next");
    device.Advance(1);
    EXPECT_TRUE(device.Shows("Replay Info")) << "it needs a title";
    change("Title", [&] { device.TapOn("830000"); });  // what the play has to offer
    device.TapOn("Next");
    device.WaitFor("Replay Created");
    auto kept = Storage::CollectionDataStore("mine").GetData().replays;
    ASSERT_EQ(kept.Size(), 1);
    EXPECT_EQ(kept[0]->item->Title(), "830000");
    EXPECT_EQ(kept[0]->item->Subtitle(), "X 375000 37.5 % 830000 83.0 % Mirror ON");
    EXPECT_EQ(kept[0]->description, "Paper Lanterns Lamplighters Vantrel 3 Lanterns 6 30.0 % 5 25.0 % 3 15.0 % 4 20.0 % 2 10.0 %");
}

// Taps the buttons that say what comes next one after the other, from the top of the screen.
TEST_F(ResultsTest, ItsButtonsLeadOn) {
    using enum Signal;
    struct Case {
        const char* what;
        std::optional<PlaylistPlace> playlist;
        std::optional<Multiplayer> room;
        std::vector<Signal> signals;
    };
    level.AddArchetype(Note);
    AddNote(100);
    for (auto& [what, playlist, room, expected] : std::initializer_list<Case>{
             {"alone", {}, {}, {Restart}},
             {"first of a playlist", {{.hasNext = true}}, {}, {PlaylistNext, Restart, PlaylistNext}},
             {"last of a playlist", {{.hasPrevious = true}}, {}, {Exit, Restart, PlaylistPrevious}},
             {"in a room", {}, Multiplayer(), {Exit}}}) {
        auto setup = MakeSetup(level);
        setup.playlist = playlist;
        setup.multiplayer = room;
        if (play) play->Dispose();
        play = SmallLevel::Play(std::move(setup));
        auto router = Open();
        device.WaitFor("Create");
        device.Advance(1);
        std::vector<Vector2> buttons;
        Scene::Object::Find("Canvas")->ForEach<Text::ShownText>([&](Text::ShownText& shown) {
            for (auto* title : {"Restart", "Exit", "Previous", "Next"}) {
                if (shown.text == title) buttons.push_back(shown.GetObject().Place().Bounds().Center());
            }
        });
        signals.clear();
        for (Vector2 button : buttons) device.Tap(button);
        EXPECT_EQ(signals, expected) << what;
        router->RemoveAll();
        device.Advance(1);
    }
}

TEST_F(ResultsTest, ACompletedPlayIsCelebratedWithItsGrade) {
    // Reads the names of grades that are on the screen; their letters are pictures.
    auto readGrades = [] {
        std::map<std::pair<float, float>, const char*> letters;  // by their place
        auto add = [&](const Assets::Texture& picture, const char* text) {
            Scene::Object::Find("Canvas")->ForEach<Scene::RawImage>([&](Scene::RawImage& image) {
                Rect place = image.GetObject().Place().Bounds();
                if (image.texture == picture) letters[{std::round(place.Center().y), place.x}] = text;
            });
        };
        add(Assets::A, "A"), add(Assets::Ll, "ll"), add(Assets::P, "P"), add(Assets::Erfect, "erfect"), add(Assets::Ass, "ass");
        add(Assets::F, "F"), add(Assets::Ull, "ull"), add(Assets::C, "C"), add(Assets::Ombo, "ombo"), add(Assets::Ail, "ail");
        std::string all;
        for (auto& [place, text] : letters) all += text;
        return all;
    };
    struct Case {
        std::vector<float> judgments;
        int life;
        std::string grade;
    };
    for (auto& [judgments, life, grade] : std::initializer_list<Case>{
             {{1, 1}, 0, "AllPerfect"}, {{1, 2}, 0, "FullCombo"}, {{1, 3}, 1, "Pass"}, {{1, 0}, 0, "Fail"}}) {
        SmallLevel small;
        small.AddArchetype({.name = "Rules", .hasInput = false, .preprocess = life ? nullptr : "Set(2005, 6, 0)"});
        small.AddArchetype(Note);
        small.AddEntity("Rules");
        for (float judgment : judgments) small.AddEntity("Note", {{"time", 0}, {"judgment", judgment}});
        if (play) play->Dispose();
        Start(MakeSetup(small));
        device.Advance(0.1);
        play->Runtime::Stop();
        auto router = Open();
        device.WaitUntil([&] { return readGrades() == grade + grade; });
        if (grade == "Fail") {  // the last one, since every frame takes longer once a picture has been taken
            device.Advance(1);
            Glow::GlowSystem::ClearRandom();  // lights behind the screen, which would be seen through the band
            device.RunFrame();
            EXPECT_LT(device.ColorAt({5, 711}).b, device.ColorAt({5, 500}).b) << "a dark band lies across the middle";
        }
        device.WaitUntil([&] { return readGrades() == grade; });
        router->RemoveAll();
        device.Advance(1);
    }
}

TEST_F(ResultsTest, AReplayIsHandedInToTheServerOfItsLevel) {
    auto& server = app.hosts.server;
    SampleGame game;
    Core::LevelItem fromServer = *game.Levels()[0];
    fromServer.source = server.Address();
    play = SmallLevel::Play(game.MakeSetup(Shared<Core::LevelItem>(fromServer)));
    AppData::CustomServers::Add(AppData::CustomServer{.address = server.Address(), .name = "Lanterns"});
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::ReplayCollection.Set("mine");
    Settings::Gameplay::AutoDeleteSubmittedReplay.Set(true);
    auto countKept = [] { return Storage::CollectionDataStore("mine").GetData().replays.Size(); };
    auto takePosts = [&] {
        std::vector<std::string> lines;
        for (auto& line : server.TakeLines()) {
            if (line.starts_with("POST")) lines.push_back(line.substr(0, line.find('?')));
        }
        return lines;
    };
    auto handIn = [&] {
        device.WaitAndTap("Create");
        device.PressKey(Loop::Key::Escape);  // ignored, since the next screen is still coming
        device.WaitAndTap("Next");
        device.WaitFor("Confirm");
        EXPECT_TRUE(ShowsPart("server \"Lanterns\""));
        device.WaitAndTap("Confirm");
    };
    Open();
    server.ServeNext("/vantrel/levels/result/upload", {500, R"({"message":"Full"})"});
    handIn();
    device.WaitFor("Retry");
    device.WaitAndTap("Cancel");
    for (int i = 0; i < 100; ++i) {
        device.RunFrame();
        ASSERT_THAT(device.Texts(), testing::Not(testing::Contains("Level Result Submitted")));
    }
    EXPECT_EQ(countKept(), 1);
    auto wanted = testing::ElementsAre("POST /vantrel/levels/result/submit", "POST /vantrel/levels/result/upload");
    EXPECT_THAT(takePosts(), wanted);

    handIn();
    device.WaitFor("Level Result Submitted");
    device.WaitUntil([&] { return countKept() == 1; });
    EXPECT_THAT(takePosts(), wanted);

    Settings::Gameplay::AutoDeleteSubmittedReplay.Set(false);
    device.WaitUntil([&] { return !device.Shows("Level Result Submitted"); });
    handIn();
    device.WaitFor("Level Result Submitted");
    device.Advance(1);
    EXPECT_EQ(countKept(), 2);

    device.WaitUntil([&] { return !device.Shows("Level Result Submitted"); });
    Settings::Gameplay::AutoSubmitReplay.Set(true);
    device.WaitAndTap("Create");
    device.WaitAndTap("Next");
    device.WaitFor("Level Result Submitted");
    Settings::Gameplay::AutoSubmitReplay.Set(false);

    device.WaitUntil([&] { return !device.Shows("Level Result Submitted"); });
    server.Hold("/vantrel/levels/result/submit");
    handIn();
    device.WaitUntil([&] { return server.Held() == 1; });
    device.PressKey(Loop::Key::Escape);  // stops that, and does not leave the result
    device.WaitUntil([&] { return server.HungUp() == 1; });

    server.Serve("/vantrel/levels/result/info", {200, "{}"});  // the server accepts no results any more
    server.ServeNext("/vantrel/levels/result/info", {500, R"({"message":"Busy"})"});
    handIn();
    device.WaitFor("This server does not support submitting level result.");
}

TEST_F(ResultsTest, AReplayThatAFullDiskHasRefusedIsThereOnceAfterTheNextTry) {
    SampleGame game;
    play = SmallLevel::Play(game.MakeSetup(game.Levels()[0]));
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::ReplayCollection.Set("mine");
    Storage::CollectionDataStore mine("mine");
    mine.Save(game.Levels()[0], std::string(4 << 20, '-'));  // now only the collection's file exceeds the limit below
    Open();
    device.WaitAndTap("Create");
    {
        FullDisk disk(3 << 20);
        device.WaitAndTap("Next");
        device.WaitAndTap("Cancel");
    }
    device.WaitAndTap("Next");
    device.WaitAndTap("Restart");
    EXPECT_EQ(mine.GetData().replays.Size(), 1);
}

TEST_F(ResultsTest, OnlyAPlayWithoutABreakGivesAReplay) {
    SampleGame game;
    play = SmallLevel::Play(game.MakeSetup(game.Levels()[0]));
    struct Case {
        const char* what;
        std::function<void()> use;
        const char* reason;  // why there is no replay
    };
    for (auto& [what, use, reason] : std::initializer_list<Case>{{"left in a pause", [] {}, nullptr},
             {"gone on", [this] { play->Resume(device.Time()); }, "Pause"}, {"sought", [this] { play->Skip(1); }, "Pause"},
             {"gone back to a mark", [this] { play->Replay(); }, "Snapshot"}}) {
        play->Start(device.Time());
        device.RunFrame();
        play->Pause();
        use();
        play->Runtime::Stop();
        auto router = Open();
        device.WaitFor("Restart");
        device.Advance(1);
        EXPECT_EQ(device.Shows("Create"), !reason) << what;
        for (auto* shown : {"Pause", "Snapshot"}) EXPECT_EQ(device.Shows(shown), reason && reason == std::string(shown)) << what;
        router->RemoveAll();
        device.Advance(1);
    }
}

TEST_F(ResultsTest, AnEarlyEndIsExplainedAtLengthOnce) {
    Settings::Gameplay::AutoExit.Set(Core::AutoExit::AllPerfect);
    level.AddArchetype(Note);
    AddNote(0.1f, 0);
    AddNote(100);
    play = SmallLevel::Play(MakeSetup(level));
    play->screens = Routes::MakePlayScreens(*play);
    Spawn(play->Start([](int, Core::GameplayResult) {}));
    device.WaitFor("Tip");
    device.Advance(1);
    EXPECT_TRUE(ShowsPart("Auto Exit"));
    device.WaitAndTap("Ok");
    device.WaitAndTap("Restart");
    device.WaitFor("Auto Exit");
    device.Advance(0.3);
    device.TapOn("Restart");  // under the notice
    device.WaitUntil([&] { return !device.Shows("Restart"); });
    device.WaitFor("Auto Exit");
    device.Advance(1);
    EXPECT_THAT(device.Texts(), testing::Not(testing::Contains("Ok")));
}

TEST_F(ResultsTest, TheTableFollowsTheWindowAndStandsBesideTheCover) {
    SampleGame game;
    play = SmallLevel::Play(game.MakeSetup(game.Levels()[0]));
    auto router = Open();
    device.Advance(4);
    auto measure = [&] {
        std::vector<float> places;
        for (auto* text : {"Grade", "Miss", "Restart"}) {
            Rect box = device.Find(text).Place().Bounds();
            places.insert(places.end(), {box.x, box.y, box.width});
        }
        return places;
    };
    for (Vector2 window : {Vector2{1422, 800}, {960, 1080}, {1080, 1080}}) {
        SCOPED_TRACE(window.x);
        Display::SetSize(window.x, window.y);
        device.Advance(1);
        auto places = measure();
        float cover = device.Find("Road").Place().Bounds().Max().x;
        EXPECT_GT(places[0], cover);
        router->Routes().Get()[0].route.Value()->layout->Refresh();
        device.Advance(4);
        EXPECT_EQ(measure(), places) << "as if it had been opened in this window";
    }
}
