#include <gmock/gmock.h>

#include <filesystem>

#include "AppData/Collections.h"
#include "Assets/Assets.h"
#include "Clients/Collection/CollectionClient.h"
#include "Clients/CustomServerClient.h"
#include "Clients/ItemResources.h"
#include "Details/Details.h"
#include "Launchers/Launchers.h"
#include "Routing/MainRouter.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "Storage/CollectionDataStore.h"
#include "Transformers/CollectionTransformers.h"
#include "Transformers/Packages.h"
#include "draw/Stage.h"
#include "files/Gzip.h"
#include "loop/Display.h"
#include "support/SampleGame.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

namespace {

// The screen from which players start, and to which they return.
struct DetailsRoute : Routing::Route {
    Handle<Draw::Texture> MenuIcon() override { return nullptr; }
    Dep<String> MenuTitle() override { return "Before"; }
    Task<Routing::RouteContent> Setup() override { co_return Widgets({}); }
};

class LaunchersTest : public testing::Test {
protected:
    StartedApp app;
    Device& device = app.device;
    Testing::ContentServer server{MakeContent()};
    Handle<Clients::ServerClient> source = New<Clients::CustomServerClient>(nullptr, String(server.Address()));
    Handle<Routing::Router> router = New<Routing::MainRouter>()->Activate();
    Routing::RouteId detailsId;
    Shared<Core::LevelItem> level;

    static Testing::Content MakeContent() {
        auto content = Testing::Content::FromPackage(SampleGame::File());
        content.ForgetHashes();  // so that every file is requested
        return content;
    }

    LaunchersTest() {
        router->Push([this] {
            auto route = New<DetailsRoute>();
            route->OnMounted([this, route = route.Get()] { detailsId = route->id; });
            return route;
        });
        auto details = source->GetDetails({Core::ItemType::Level, SampleGame().Levels()[0]->name, ""}, {});
        device.WaitUntil([&] { return details.IsDone(); });
        level = details.Result()->item.As<Core::LevelItem>();
        device.Advance(1);
        server.TakeLines();
    }

    void Play(Shared<Core::PlaylistItem> playlist = nullptr) {
        Run({.kind = RunKind::LevelPlay, .item = level, .source = source, .playlist = playlist});
    }
    void Run(const LaunchTarget& target) {
        Routing::StepChain(router).Step([=] { return Launch(target); }).CompleteAndBackTo(detailsId);
    }
    bool IsPlaying() { return !router->IsActive() && !router->IsInTransition(); }
    void Leave() {
        device.TapOn(Assets::Menu.Get());
        device.Advance(1);
        device.TapOn("Exit");
        device.Advance(1);
        device.PressKey(Loop::Key::Escape);  // closes the result
        device.Advance(1);
    }
    bool IsHeard() { return ListenFor(0.25) > 0.01f; }
    // How loud the loudest sample is.
    float ListenFor(double seconds) {
        double start = device.Time();
        device.Advance(seconds);
        auto heard = device.Heard(start, device.Time());
        return std::abs(*std::ranges::max_element(heard, {}, [](float sample) { return std::abs(sample); }));
    }
    static int CountFolders() {
        auto isFolder = [](auto& entry) { return entry.is_directory(); };
        return std::ranges::count_if(std::filesystem::directory_iterator(Files::DataFolder::Path("Temp")), isFolder);
    }
    // The files requested since the last call, such as "Level.Data", without thumbnails and previews: the screens load
    // those.
    std::vector<std::string> TakeResources() {
        std::map<std::string, std::string> names;
        auto enter = [&](const Shared<Core::IItem>& item) {
            for (auto* resource : Clients::Resources::Of(item->GetType())) {
                auto& name = names[resource->In(*item) ? resource->In(*item)->url.ToStd() : ""];
                name = Core::ItemTypeUtils::GetName(item->GetType()).ToStd() + "." + std::string(resource->name);
            }
        };
        enter(level);
        enter(level->engine);
        for (auto kind : {ItemType::Skin, ItemType::Background, ItemType::Effect, ItemType::Particle}) enter(level->engine->Get(kind));
        if (auto& background = level->useBackground->item) enter(background);
        std::vector<std::string> taken;
        for (auto& line : server.TakeLines()) {
            auto name = names[line.substr(4)];
            if (!name.ends_with("Thumbnail") && !name.ends_with("Cover") && !name.ends_with("Preview")) taken.push_back(name.empty() ? line : name);
        }
        return taken;
    }
};

}  // namespace

TEST_F(LaunchersTest, ALevelIsPlayedWithItsFilesAndLeavesNoneBehind) {
    int folders = CountFolders();
    int objects[2];
    for (int& left : objects) {
        Play();
        device.WaitUntil([&] { return IsPlaying(); });
        EXPECT_GT(CountFolders(), folders);
        device.Advance(3);
        Leave();
        EXPECT_TRUE(router->IsActive());
        EXPECT_THAT(device.Texts(), testing::Contains("Before"));
        EXPECT_EQ(CountFolders(), folders);
        &left == objects ? void(left = Counted::Live()) : device.WaitForObjects(objects[0]);
        if (&left != objects) continue;
        EXPECT_THAT(TakeResources(), testing::ElementsAre("Engine.PlayData", "Engine.Configuration", "Skin.Data", "Skin.Texture",
            "Background.Data", "Background.Configuration", "Background.Image", "Effect.Data", "Effect.Audio", "Particle.Data",
            "Particle.Texture", "Level.Data", "Level.Bgm"));
    }
    EXPECT_THAT(TakeResources(), testing::IsEmpty());
}

TEST_F(LaunchersTest, NobodyPlaysUnderAQuestion) {
    Play();
    device.Advance(1);
    auto answer = router->ShowConfirmation([] { return Dep<String>("Update?"); });
    device.WaitFor("Booting level...");
    device.Advance(1);
    EXPECT_FALSE(IsPlaying());
    device.TapOn("Confirm");
    device.WaitUntil([&] { return IsPlaying(); });
    EXPECT_TRUE(answer.Result());
    device.Advance(3);
    Leave();
}

TEST_F(LaunchersTest, ALevelIsWatchedAndCanBeLeftAtAnyMoment) {
    int folders = CountFolders();
    int objects[2];
    for (int& left : objects) {
        Run({.kind = RunKind::LevelWatch, .item = level, .source = source});
        device.WaitUntil([&] { return IsPlaying(); });
        device.Advance(&left == objects ? 0.1 : 30);
        if (&left != objects) device.TapOn(Assets::Watch.Get());  // brings the controls back
        device.RunFrame();
        device.TapOn(Assets::XMark.Get());
        device.Advance(1);
        EXPECT_THAT(device.Texts(), testing::IsSupersetOf({String("Result"), String("1000000")}));
        device.PressKey(Loop::Key::Escape);
        device.Advance(1);
        EXPECT_TRUE(router->IsActive());
        EXPECT_THAT(device.Texts(), testing::Contains("Before"));
        EXPECT_EQ(CountFolders(), folders);
        &left == objects ? void(left = Counted::Live()) : device.WaitForObjects(objects[0]);
    }
    EXPECT_THAT(TakeResources(), testing::IsSupersetOf({"Engine.WatchData", "Level.Data", "Level.Bgm"}));
}

TEST_F(LaunchersTest, AResizedWindowIsFilledFromTheResultOn) {
    auto& camera = *Scene::Object::Find("Camera")->Get<Draw::Camera>();
    for (auto kind : {RunKind::LevelPlay, RunKind::LevelWatch}) {
        auto showResult = [&] {
            device.PressKey(Loop::Key::Escape);
            device.Advance(1);
            if (kind == RunKind::LevelPlay) device.TapOn("Exit");
            device.WaitFor("Result");
            device.Advance(1);
        };
        Run({.kind = kind, .item = level, .source = source});
        device.WaitUntil([&] { return IsPlaying(); });
        device.Advance(1.5);
        float width = Display::Width();
        Display::SetSize(800, 1000);
        EXPECT_EQ(Display::Width(), width) << "while notes are played";
        showResult();
        EXPECT_EQ(Display::Width(), 800);
        device.TapOn("Restart");
        device.WaitUntil([&] { return Runtimes::Runtime::Playing(); });
        EXPECT_EQ(Display::Width(), 800);
        EXPECT_EQ(camera.size, 1) << "the level is as high as the window";
        Display::SetSize(1422, 800);
        device.Advance(1.5);
        showResult();
        device.PressKey(Loop::Key::Escape);
        device.Advance(1);
        EXPECT_THAT(device.Texts(), testing::Contains("Before"));
    }
}

TEST_F(LaunchersTest, ASavedLevelIsPlayedWithoutItsServer) {
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::FavoriteCollection.Set("mine");
    OpenItem(router, source, Shared<Core::IItem>(level));
    auto press = [&](const char* text) {
        device.WaitFor(text);
        device.Advance(1);
        device.TapOn(text);
    };
    press("Save");
    press("Next");
    device.WaitFor("Share");  // back on the level's screen
    device.Advance(2);
    Storage::CollectionDataStore store("mine");
    ASSERT_EQ(store.GetData().levels.Size(), 1);
    server.TakeLines();
    OpenItem(router, New<Clients::CollectionClient>("mine"), store.GetData().levels[0]->item);
    device.Advance(2);
    press("Play");
    press("Cancel");  // no tutorial before the first play, and no configuration
    press("Cancel");
    device.WaitUntil([&] { return IsPlaying(); });
    device.Advance(3);
    Leave();
    EXPECT_THAT(server.TakeLines(), testing::IsEmpty());
}

TEST_F(LaunchersTest, APackedLevelIsPlayedWhereNothingElseIs) {
    auto finish = [&](auto task) {
        device.WaitUntil([&] { return task.IsDone(); });
        return task.Result();
    };
    std::string package = app.hosts.folder / "package.kvx";
    finish(Transformers::SaveItem(level, source, Storage::CollectionDataStore("mine"), {}));
    finish(Transformers::ExportPackage(New<Clients::CollectionClient>("mine"), Transformers::KvxTransformMode::Full, package, {}));
    Files::DeleteFolder(Files::DataFolder::Path("Repository"));
    source = New<Clients::CollectionClient>(finish(Transformers::ImportPackage(package, {})).id);
    level = finish(source->GetDetails({ItemType::Level, level->name, ""}, {}))->item.As<Core::LevelItem>();
    server.TakeLines();
    Play();
    device.WaitUntil([&] { return IsPlaying(); });
    device.Advance(3);
    Leave();
    EXPECT_THAT(server.TakeLines(), testing::IsEmpty());
}

TEST_F(LaunchersTest, AnEngineThatCannotStartGivesTheScreensBack) {
    auto configuration = nlohmann::json::parse(Files::Gunzip(SampleGame().Read(SampleGame().Levels()[0]->engine->configuration)));
    configuration["ui"]["primaryMetric"] = 99;
    server.Serve(level->engine->configuration->url.ToStd(), {200, Files::Gzip(configuration.dump())});
    int folders = CountFolders();
    Play();
    device.WaitUntil([&] { return !device.Texts().empty() && device.Texts().back() == "Cancel"; });
    device.Advance(1);
    EXPECT_TRUE(router->IsActive());
    EXPECT_EQ(CountFolders(), folders);
    device.TapOn("Cancel");
    device.Advance(1);
    EXPECT_THAT(device.Texts(), testing::Contains("Before"));
    EXPECT_THAT(device.Texts(), testing::Not(testing::Contains("Loading...")));
}

TEST_F(LaunchersTest, MusicThatCannotBePlayedIsDownloadedAgain) {
    server.ServeNext(level->bgm->url.ToStd(), {200, "<html>Sign in</html>", {{"ETag", "\"1\""}}});
    Play();
    device.WaitAndTap("Cancel");
    device.Advance(1);
    Play();
    device.WaitUntil([&] { return IsPlaying() || device.Shows("Cancel"); });
    EXPECT_TRUE(IsPlaying());
}

TEST_F(LaunchersTest, ALevelWhoseFilesFillTheMemoryIsRefused) {
    using Runtimes::Allowance;
    Allowance::twentieth = std::chrono::milliseconds(1);
    Allowance::mostGrowth = 50 << 20;
    Play();
    std::vector<std::string> taken;
    device.WaitUntil([&] {
        if (taken.size() < 30) taken.emplace_back(5 << 20, 'x');
        return Runtimes::Runtime::Playing() || (!device.Texts().empty() && device.Texts().back() == "Cancel");
    });
    EXPECT_FALSE(Runtimes::Runtime::Playing());
    Allowance::mostGrowth = Limits::RunBytes.most;
    Allowance::twentieth = std::chrono::seconds(1);
}

TEST_F(LaunchersTest, OfAGameThatIsTooLargeItIsToldWhatIsTooMuch) {
    auto data = nlohmann::json::parse(Files::Gunzip(SampleGame().Read(SampleGame().Levels()[0]->engine->playData)));
    data["buckets"] = std::vector(201, data["buckets"][0]);
    server.Serve(level->engine->playData->url.ToStd(), {200, Files::Gzip(data.dump())});
    Play();
    device.WaitFor(Join("Failed to boot level \"", level->title,
        "\".\n\nPlease contact level author to report the problem.\n\nToo many buckets in an engine: at most 200 are allowed."));
}

TEST_F(LaunchersTest, AnEngineForAnotherVersionIsRefusedBeforeAnythingIsFetched) {
    Core::EngineItem newer = *level->engine;
    ++newer.version;
    Core::LevelItem newerLevel = *level;
    newerLevel.engine = newer;
    level = newerLevel;
    Play();
    device.WaitFor("Cancel");
    device.Advance(1);
    device.TapOn("Cancel");
    device.Advance(2);
    EXPECT_THAT(device.Texts(), testing::Contains("Before"));
    EXPECT_THAT(device.Texts(), testing::Not(testing::Contains("Cancel")));
    EXPECT_THAT(TakeResources(), testing::IsEmpty());
}

TEST_F(LaunchersTest, AFileThatIsGoneIsToldOnceAndLeadsBack) {
    auto harder = source->GetDetails({ItemType::Level, SampleGame().Levels()[1]->name, ""}, {});
    device.WaitUntil([&] { return harder.IsDone(); });
    Core::PlaylistItem playlist;
    playlist.name = "both";
    playlist.version = Core::PlaylistItem::CurrentVersion;
    playlist.levels = {level, harder.Result()->item.As<Core::LevelItem>()};
    auto cancelToDetails = [&] {
        device.WaitAndTap("Cancel");
        device.Advance(3);
        EXPECT_THAT(device.Texts(), testing::ElementsAre("Before"));
    };
    auto& sounds = level->engine->effect->audio;
    server.Serve(sounds->url.ToStd(), {404, ""});
    Play(playlist);
    cancelToDetails();

    server.Serve(sounds->url.ToStd(), {200, SampleGame().Read(SampleGame().Levels()[0]->engine->effect->audio)});
    server.Serve(playlist.levels[1]->data->url.ToStd(), {404, ""});
    Play(playlist);
    device.WaitUntil([&] { return IsPlaying(); });
    device.Advance(3);
    device.TapOn(Assets::Menu.Get());
    device.Advance(1);
    device.TapOn("Next");
    cancelToDetails();
}

TEST_F(LaunchersTest, WhoLeavesWhileFilesComeLeavesNothingBehind) {
    int folders = CountFolders();
    server.Hold(level->engine->effect->audio->url.ToStd());
    Play();
    device.WaitUntil([&] { return server.Held() == 1; });
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([&] { return server.HungUp() == 1; });
    device.Advance(1);
    EXPECT_EQ(CountFolders(), folders);
    EXPECT_THAT(device.Texts(), testing::Not(testing::Contains("Cancel")));
    EXPECT_THAT(device.Texts(), testing::Contains("Before"));
}

TEST_F(LaunchersTest, WithoutTheProgramThatConvertsSoundsNobodyIsBlamed) {
    std::string oldPath = std::getenv("PATH");
    setenv("PATH", "/nowhere", 1);
    Play();
    device.WaitFor("The program \"ffmpeg\" is missing on this computer.\n\nPlease install it and try again.");
    setenv("PATH", oldPath.c_str(), 1);
}

TEST_F(LaunchersTest, AChosenItemThatIsGoneMakesWayForTheLevelsOwn) {
    Core::SkinItem other = *level->engine->skin;
    other.name = "other";
    other.data = Core::Vrl{.url = "/gone"};
    auto choice = [&] { return Configurations::GetLevelSavedItem(*level, ItemType::Skin, *source); };
    choice().value.Set({source->GetVL(), other});
    device.Advance(1);
    server.Hold("/gone");
    Play();
    device.WaitUntil([&] { return server.Held() == 1; });
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([&] { return server.HungUp() == 1; });
    device.Advance(1);
    EXPECT_EQ(choice().value.Value().item->Name(), "other") << "who has left has not seen it fail";
    server.Release("/gone");
    Play();
    device.WaitUntil([&] { return !device.Texts().empty() && device.Texts().back() == "Retry"; });
    device.Advance(1);
    device.TapOn("Cancel");
    device.WaitUntil([&] { return IsPlaying(); });
    EXPECT_EQ(choice().value.Value().item->Name(), level->engine->skin->name);
    device.Advance(3);
    Leave();

    Core::EffectItem sounds = *level->engine->effect;
    sounds.audio = other.data;
    Configurations::GetLevelSavedItem(*level, ItemType::Effect, *source).value.Set({source->GetVL(), sounds});
    Play();
    device.WaitFor("Retry");
    device.Advance(1);
    device.TapOn("Cancel");
    device.WaitUntil([&] { return IsPlaying(); });  // the user has been told once, which is enough
    device.Advance(3);
    Leave();
}

TEST_F(LaunchersTest, AChosenItemComesFromItsOwnServer) {
    Testing::ContentServer other(MakeContent());
    auto skin = level->engine->skin;
    Configurations::GetLevelSavedItem(*level, ItemType::Skin, *source)
        .value.Set({Core::VL{Core::ServerType::CustomServer, String(other.Address())}, skin});
    Play();
    device.WaitUntil([&] { return IsPlaying(); });
    EXPECT_THAT(other.TakeLines(), testing::Contains("GET " + skin->texture->url.ToStd()));
}

TEST_F(LaunchersTest, AChosenEffectThatIsOutOfReachStaysChosenAndIsAskedForOnce) {
    Core::EffectItem other = *level->engine->effect;
    other.name = "other";
    other.audio = Core::Vrl{.url = "http://127.0.0.1:9/nobody-listens"};
    auto choice = [&] { return Configurations::GetLevelSavedItem(*level, ItemType::Effect, *source); };
    choice().value.Set({source->GetVL(), other});
    device.Advance(1);
    Play();
    device.WaitAndTap("Cancel");
    device.WaitUntil([&] { return IsPlaying(); });
    EXPECT_EQ(choice().value.Value().item->Name(), "other");
    device.Advance(3);
    Leave();
}

TEST_F(LaunchersTest, EverythingElseIsOpenedFromItsDetailsAndLeadsBackThere) {
    auto engine = level->engine;
    struct Case {
        Shared<Core::IItem> item;
        const char *button, *seen;
        bool isScreen;  // left by the back key, not by a cross
        bool hasSounds;
        std::vector<std::string> resources;
    };
    for (const Case& each : std::vector<Case>{
             {level, "Preview", "0:05", false, false, {"Engine.PreviewData", "Level.Data"}},
             {engine, "Tutorial", "Tap a blue note when it reaches the line", false, true,
                 {"Engine.TutorialData", "Effect.Audio", "Particle.Data"}},
             {engine->effect, "Preview", "Play", true, true, {}},
             {engine->background, "Preview", "", true, false, {}},
         }) {
        SCOPED_TRACE(each.item->Title().ToStd());
        int folders = CountFolders(), objects[2];
        for (int& left : objects) {
            OpenItem(router, source, each.item);
            device.WaitFor(each.button);
            device.Advance(1);
            server.TakeLines();
            device.TapOn(each.button);
            device.WaitUntil([&] { return IsPlaying(); });
            EXPECT_EQ(CountFolders(), folders + each.hasSounds);
            device.Advance(1);
            if (*each.seen) EXPECT_THAT(device.Texts(), testing::Contains(String(each.seen)));
            if (each.isScreen) device.PressKey(Loop::Key::Escape);
            else device.TapOn(Assets::XMark.Get());
            device.WaitUntil([&] { return router->IsActive(); });
            device.Advance(1);
            EXPECT_THAT(device.Texts(), testing::Contains(String(each.button)));
            EXPECT_EQ(CountFolders(), folders);
            if (&left == objects) EXPECT_THAT(TakeResources(), testing::IsSupersetOf(each.resources));
            device.PressKey(Loop::Key::Escape);
            device.Advance(1);
            &left == objects ? void(left = Counted::Live()) : device.WaitForObjects(objects[0]);
        }
    }
}

TEST_F(LaunchersTest, MusicAndEffectsAreAsLoudAsThePlayerLikes) {
    auto start = [&](RunKind kind, const Shared<Core::IItem>& item, float music, float effects) {
        Settings::Audio::BgmVolume.Set(music);
        Settings::Audio::SfxVolume.Set(effects);
        Run({.kind = kind, .item = item, .source = source});
        device.WaitUntil([&] { return IsPlaying(); });
        device.Advance(1);
    };
    auto leave = [&] {
        while (!router->IsActive()) {  // the first press may only bring the controls back, and a level has a result
            device.PressKey(Loop::Key::Escape);
            device.Advance(1);
        }
    };
    auto measureEffects = [&](RunKind kind, const Shared<Core::IItem>& item, float volume) {
        start(kind, item, 0, volume);
        if (kind == RunKind::EffectPreview) device.TapOn("Play");
        float loudest = ListenFor(6);
        leave();
        return loudest;
    };
    for (auto& [kind, item] : std::initializer_list<std::pair<RunKind, Shared<Core::IItem>>>{
             {RunKind::LevelWatch, level}, {RunKind::EffectPreview, level->engine->effect}}) {
        float loud = measureEffects(kind, item, 1);
        EXPECT_GT(loud, 0.01f);
        EXPECT_FLOAT_EQ(measureEffects(kind, item, 0.5f), loud / 2);
    }
    start(RunKind::LevelWatch, level, 1, 0);
    device.WaitUntil([&] { return IsHeard(); });  // once its file has been read
}

TEST_F(LaunchersTest, AnEffectIsHeardSoundBySound) {
    Run({.kind = RunKind::EffectPreview, .item = level->engine->effect, .source = source});
    device.WaitUntil([&] { return IsPlaying(); });
    device.Advance(3);
    EXPECT_FALSE(IsHeard());
    constexpr Vector2 Row{0, 60};
    Vector2 button = device.Find("Play").Place().Bounds().Center();
    std::set<float> loudest;
    for (int i = 0; i < 2; ++i) {
        device.Tap(button + Row * static_cast<float>(i));
        loudest.insert(ListenFor(0.25));
        device.Advance(3);
    }
    EXPECT_GT(*loudest.begin(), 0.01f);
    EXPECT_EQ(loudest.size(), 2) << "each button has a sound of its own";
}

TEST_F(LaunchersTest, WhoHasWatchedHisPlayHearsTheLevelAgainWithItsResult) {
    Display::SetSize(1422, 2600);
    Settings::Audio::UIBgmVolume.Set(0);  // no menu music
    Settings::Audio::PreviewBgm.Set({{false, false, true, false}});  // and that of levels only with results
    Play();
    device.WaitUntil([&] { return IsPlaying(); });
    device.Advance(3);
    device.TapOn(Assets::Menu.Get());
    device.Advance(1);
    device.TapOn("Exit");
    device.WaitAndTap("Watch");
    device.WaitUntil([] { return Runtimes::Runtime::Playing() && Runtimes::Runtime::Playing()->Time() > -1.9f; });
    for (int i = 0; i < 2; ++i) {  // leaves the level, then its result
        device.PressKey(Loop::Key::Escape);
        device.Advance(2);
    }
    EXPECT_TRUE(device.Shows("Create"));
    device.WaitUntil([&] { return IsHeard(); });
}

TEST_F(LaunchersTest, APlaylistGoesOnWithTheNextLevelAndBackToTheOneBefore) {
    auto harder = source->GetDetails({ItemType::Level, SampleGame().Levels()[1]->name, ""}, {});
    device.WaitUntil([&] { return harder.IsDone(); });
    Core::PlaylistItem playlist;
    playlist.name = "both";
    playlist.version = Core::PlaylistItem::CurrentVersion;
    playlist.levels = {level, level, harder.Result()->item.As<Core::LevelItem>()};  // one of them is there twice
    Play(playlist);
    device.WaitUntil([&] { return IsPlaying(); });
    std::vector<int> pictures;
    for (auto [button, place] : {std::pair{"Next", 1}, {"Next", 2}, {"Previous", 1}}) {
        device.Advance(3);
        device.TapOn(Assets::Menu.Get());
        device.Advance(1);
        device.TapOn(button);
        device.WaitUntil([&] { return router->IsActive(); });
        device.WaitUntil([&] { return IsPlaying(); });
        device.Advance(3);
        auto& play = dynamic_cast<Runtimes::Level::Play::LevelPlayRuntime&>(*Runtimes::Runtime::Playing());
        EXPECT_EQ(play.Setup().level, playlist.levels[place]);
        pictures.push_back(Draw::Texture::Live());
    }
    EXPECT_EQ(pictures[0], pictures[2]) << "a play that is over is kept";
    Leave();
    EXPECT_THAT(device.Texts(), testing::Contains("Before"));
}
