// What the screen of each kind of item leads to: its runs, its settings, its files, and the items that belong to it.
#include "Assets/Assets.h"
#include "Core/Items.h"
#include "Details/Details.h"
#include "Settings/SettingsSystem.h"
#include "loop/Display.h"
#include "screens/DetailsFixture.h"
#include "support/SampleGame.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

namespace {

struct DetailsKindsTest : DetailsFixture {
    DetailsKindsTest() : DetailsFixture(MakeContent()) {
        Display::SetSize(800, 3000);  // so that nothing has to be scrolled to
        for (const char* kind : {"Post", "Playlist", "Level", "User"}) {
            Settings::SettingsSystem::RemoveTip(Format("Server{0}Details", kind));
        }
    }

    // The server has lost all files. So whatever would start a run ends with the question whether to try again.
    static Testing::Content MakeContent() {
        auto content = Testing::Content::Sample();
        content.resources.clear();
        auto playlist = content.documents["vantrel/playlists/test-playlist"]["item"];
        auto level = playlist["levels"][0], engine = level["engine"];
        content.AddItem("levels", level);
        content.AddItem("engines", engine);
        for (std::string part : {"skin", "background", "effect", "particle"}) content.AddItem(part + "s", engine[part]);
        content.AddItem("levels", Testing::Json(content.documents["vantrel/replays/test-replay"]["item"]["level"]));
        auto& user = content.documents["vantrel/users/test-user"]["item"];
        user["title"] = "Ben#0043";
        user["handle"] = "0043";
        content.documents["vantrel/skins/test-playlist-level-engine-skin"]["sections"] =
            Testing::Json::array({{{"itemType", "user"}, {"title", "Also by"}, {"items", Testing::Json::array({user})}}});
        return content;
    }
    // Waits until one of an item's files is asked for: "test-skin/texture".
    void WaitForFile(const std::string& file) { WaitForRequest("/repository/" + Testing::HashOf(file)); }

    void Open(ItemType kind, const String& name) {
        OpenItem(router->Activate(), source, {kind, name, ""});
        device.WaitFor(Join("Title of ", name));
    }
    void Close() {
        auto isAtRest = [this] { return !router->IsInTransition(); };  // before that, the back key does nothing
        device.WaitUntil(isAtRest);
        device.PressKey(Loop::Key::Escape);
        device.WaitUntil(isAtRest);
    }
};

TEST_F(DetailsKindsTest, EachButtonOpensWhatItSaysAndLeadsBack) {
    struct Button {
        const char* title;
        std::string file;  // that its screen asks for first
    };
    std::string ofPlaylist = "test-playlist-level-engine/", ofLevel = "test-level-engine/";
    for (const char* tip : {"EngineTutorial:", "EngineConfiguration:"}) {
        Settings::SettingsSystem::RemoveTip(Join(tip, "test-level-engine"));
    }
    for (auto& [kind, buttons] : std::vector<std::pair<ItemType, std::vector<Button>>>{
             {ItemType::Playlist, {{"Play", ofPlaylist + "playData"}, {"Watch", ofPlaylist + "watchData"},
                {"Preview", ofPlaylist + "previewData"}, {"Tutorial", ofPlaylist + "tutorialData"},
                {"Configuration", ofPlaylist + "configuration"}}},
             {ItemType::Level, {{"Play", ofLevel + "playData"}, {"Watch", ofLevel + "watchData"},
                {"Preview", ofLevel + "previewData"}, {"Tutorial", ofLevel + "tutorialData"},
                {"Configuration", ofLevel + "configuration"}}},
             {ItemType::Skin, {}},
             {ItemType::Background,
                 {{"Preview", "test-background/data"}, {"Configuration", "test-background/configuration"}}},
             {ItemType::Effect, {{"Preview", "test-effect/data"}}},
             {ItemType::Particle, {}},
             {ItemType::Engine, {{"Tutorial", "test-engine/tutorialData"}, {"Configuration", "test-engine/configuration"}}},
             {ItemType::Replay, {{"Watch", "test-replay/data"}, {"Configuration", "test-replay/configuration"}}},
         }) {
        std::string word = Core::ItemTypeUtils::GetName(kind).ToStd(), url = Core::ItemTypeUtils::GetUrl(kind).ToStd();
        SCOPED_TRACE(word);
        Open(kind, "test-" + url.substr(0, url.size() - 1));
        device.WaitAndTap("Resources");
        device.WaitFor(word + " Resources");
        Close();
        std::vector<String> titles;
        for (auto& [title, file] : buttons) {
            device.WaitAndTap(title);
            WaitForFile(file);
            std::string configured = kind == ItemType::Playlist ? "Level" : word;
            if (title == String("Configuration")) device.WaitFor(configured + " Configuration");
            device.WaitAndTap("Cancel");
            titles.push_back(title);
        }
        device.WaitFor("Resources");
        device.Advance(1);
        for (const char* title : {"Resources", "Save", "Share", "Description", "Tags"}) titles.push_back(title);
        auto texts = device.Texts();
        auto first = std::ranges::find(texts, titles[0]), last = std::ranges::find(texts, "Tags");
        ASSERT_LE(first, last);
        std::vector seen(first, last + 1);
        std::erase_if(seen, [](auto& text) { return text == "A description"; });
        EXPECT_EQ(seen, titles);
    }
}

TEST_F(DetailsKindsTest, BeforeTheFirstPlayTheGameIsExplainedAndSetUp) {
    std::string first = "This is your first time playing the engine, would you like to ";
    std::string tutorial = first + "view its tutorial?", options = first + "configure its options such as note speed?";
    Open(ItemType::Level, "test-level");
    device.WaitAndTap("Play");
    device.WaitFor(tutorial);
    device.WaitAndTap("Confirm");
    WaitForFile("test-level-engine/tutorialData");
    device.WaitAndTap("Cancel");
    device.WaitAndTap("Play");
    device.WaitFor(options);
    device.WaitAndTap("Confirm");
    WaitForFile("test-level-engine/configuration");
    device.WaitAndTap("Cancel");
    device.WaitAndTap("Play");
    WaitForFile("test-level-engine/playData");
    device.WaitAndTap("Cancel");

    Open(ItemType::Level, "test-playlist-level");  // of another engine
    device.WaitAndTap("Play");
    for (auto& question : {tutorial, options}) {
        device.WaitFor(question);
        device.WaitAndTap("Cancel");
    }
    WaitForFile("test-playlist-level-engine/playData");
    device.WaitAndTap("Cancel");
}

TEST_F(DetailsKindsTest, OfSeveralLevelsInAPlaylistOneIsPicked) {
    Display::SetSize(800, 1422);
    auto page = Testing::Content::Sample().documents["vantrel/playlists/test-playlist"];
    auto& levels = page["item"]["levels"] = Testing::Json::array();
    server.Serve("/vantrel/playlists/empty", {200, page.dump()});
    for (const char* name : {"first", "second", "third", "fourth"}) {
        levels.push_back(Testing::Content().MakeItem("levels", name));
    }
    server.Serve("/vantrel/playlists/several", {200, page.dump()});

    OpenItem(router->Activate(), source, {ItemType::Playlist, "several", ""});
    device.WaitAndTap("Play");
    WaitForFile("first-engine/playData");
    device.WaitAndTap("Cancel");
    device.WaitAndTap("Watch");
    device.WaitFor("There are multiple levels in this playlist.\n\nPlease select a level to use watch.");
    device.WaitAndTap("Ok");
    device.WaitUntil([&] { return device.Shows("Title of second") && !device.Shows("Play"); });  // scrolls there

    OpenItem(router, source, {ItemType::Playlist, "empty", ""});
    device.WaitAndTap("Watch");
    device.Advance(1);
    EXPECT_FALSE(device.Shows("Ok"));
}

TEST_F(DetailsKindsTest, WhatBelongsToAnItemOpensFromItsCard) {
    std::string level = "test-playlist-level", engine = level + "-engine";
    auto follow = [&](const char* section, const std::string& name) {
        device.WaitFor(section);
        device.WaitAndTap(Join("Title of ", name));
        WaitForRequest("/" + name + "?");
        device.WaitUntil([&] { return !router->IsInTransition(); });
    };
    Open(ItemType::Playlist, "test-playlist");
    follow("Levels", level);
    follow("Engine", engine);
    for (auto [section, part] :
        {std::pair{"Skin", "-skin"}, {"Background", "-background"}, {"SFX", "-effect"}, {"Particle", "-particle"}}) {
        follow(section, engine + part);
        EXPECT_EQ(router->Routes().Get().Size(), 4);
        Close();
    }

    OpenItem(router, source, {ItemType::Skin, engine + "-skin", ""});
    device.WaitFor("Also by");
    device.WaitAndTap("Ben#0043");
    device.WaitAndTap("Profile");
    device.WaitFor("#0043");
    EXPECT_TRUE(device.Shows("Ben"));

    // Whoever looks for an item to choose gets it instead.
    std::vector<String> offered;
    auto choose = [&](const Shared<Core::IItem>& item) {
        offered.push_back(item->Name());
        return item->GetType() == ItemType::Engine;
    };
    OpenItem(router, source, {ItemType::Replay, "test-replay", ""}, choose);
    follow("Level", "test-replay-level");
    int before = router->Routes().Get().Size();
    device.WaitAndTap("Title of test-replay-level-engine");
    device.Advance(1);
    EXPECT_THAT(offered, testing::ElementsAre("test-replay-level", "test-replay-level-engine"));
    EXPECT_EQ(router->Routes().Get().Size(), before);
}

// With the files of a whole game.
struct DetailsPlayTest : DetailsFixture {
    DetailsPlayTest() : DetailsFixture(MakeContent()) {}
    static Testing::Content MakeContent() {
        auto content = Testing::Content::FromPackage(SampleGame::File());
        auto playlist = content.MakeItem("playlists", "all");
        playlist["levels"] = content.documents["vantrel/levels/list"]["items"];
        content.AddItem("playlists", playlist);
        return content;
    }
};

TEST_F(DetailsPlayTest, APlaylistIsPlayedFromItsFirstLevelOn) {
    OpenItem(router->Activate(), source, {ItemType::Playlist, "all", ""});
    SampleGame game;
    auto waitForLevel = [&](int place) {
        device.WaitUntil([&] {
            auto* play = dynamic_cast<Runtimes::Level::Play::LevelPlayRuntime*>(Runtimes::Runtime::Playing());
            return play && play->Setup().level->name == game.Levels()[place]->name;
        });
        device.Advance(3);
        device.TapOn(Assets::Menu.Get());
    };
    device.WaitAndTap("Play");
    waitForLevel(0);
    device.WaitAndTap("Next");
    waitForLevel(1);
    device.WaitAndTap("Exit");
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);  // closes the result
    device.WaitFor("Title of all");
}

}  // namespace
