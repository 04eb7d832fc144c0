// Whole stories of players, from the home menu on. They use only what players have: the texts on the screen, and fingers.
#include <gmock/gmock.h>

#include <filesystem>

#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Home/Home.h"
#include "Routing/MainRouter.h"
#include "Settings/Settings.h"
#include "Storage/CollectionDataStore.h"
#include "sound/Samples.h"
#include "support/SamplePlay.h"
#include "support/StartedApp.h"

using namespace Vantrel;

namespace {

struct StoryTest : testing::Test {
    StartedApp app{800, 2000};  // so high that nothing has to be scrolled
    Device& device = app.device;
    std::optional<Tests::SamplePlay> fingers;

    // Waits until the screen with this text has come to rest, then taps the text.
    void Tap(const String& text) {
        device.WaitFor(text);
        device.Advance(1);
        device.TapOn(text);
        device.Advance(1);
    }
    void OpenHome() { New<Routing::MainRouter>()->Main(true)->Activate()->Push(Routes::Home); }

    // Plays a level, from the tap on Play to the last note.
    void Play() {
        Tap("Play");
        device.WaitUntil([&] {
            if (auto texts = device.Texts(); std::ranges::find(texts, "Cancel") != texts.end()) Tap("Cancel");  // a tip
            return Runtimes::Runtime::Playing() && Runtimes::Runtime::Playing()->Time() > -2;
        });
        fingers.emplace(device, Handle(static_cast<Runtimes::Level::Play::LevelPlayRuntime*>(Runtimes::Runtime::Playing())));
        fingers->Play();
        device.Advance(8);  // its grade is celebrated
    }
    void LeaveResult() {
        device.PressKey(Loop::Key::Escape);
        device.WaitFor("Share");
        device.Advance(2);
        fingers.reset();
    }

    void RestartOffline() {
        auto product = Product::Current();
        product.accountService = product.contentHost = product.translationHost = "http://127.0.0.1:1";
        Product::Replace(product);
        app.Restart(800, 2000);
    }
    // What a play needs and must release: textures, sounds and temporary folders.
    static std::array<int, 3> CountBelongings() {
        auto folders = std::filesystem::directory_iterator(Files::DataFolder::Path("Temp"));
        return {Draw::Texture::Live(), Sound::Samples::Live(), static_cast<int>(std::distance(begin(folders), end(folders)))};
    }
};

}  // namespace

TEST_F(StoryTest, ALevelIsFoundPlayedHandedInAndKept) {
    std::optional<Testing::ContentServer> server(Testing::Content::SampleServer());
    AppData::CustomServers::Add(AppData::CustomServer{.address = server->Address(), .name = "Lanterns"});
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::FavoriteCollection.Set("mine");
    Settings::Gameplay::ReplayCollection.Set("mine");
    OpenHome();
    for (auto* text : {"Play", "Cancel", "Lanterns", "Levels", "Enter keywords..."}) Tap(text);
    device.Type("comet chase");
    device.PressKey(Loop::Key::Return);
    device.Advance(1);
    Tap("Comet Chase");

    Play();
    EXPECT_THAT(device.Texts(), testing::Contains("1000000"));
    server->TakeLines();
    for (auto* text : {"Create", "Next", "Confirm"}) Tap(text);
    device.WaitFor("Level Result Submitted");
    device.WaitUntil([&] {  // the level's page will show the new record
        return std::ranges::any_of(server->TakeLines(), [](auto& line) { return line.contains("/leaderboards/"); });
    });
    device.Advance(2);  // back to the result
    LeaveResult();
    for (auto* text : {"Save", "Next"}) Tap(text);
    device.WaitUntil([] { return Storage::CollectionDataStore("mine").GetData().levels.Size() == 1; });
    device.Advance(2);

    server.reset();
    RestartOffline();
    OpenHome();
    for (auto* text : {"Play", "Mine", "Levels", "Comet Chase"}) Tap(text);
    device.WaitFor("Share");
    device.Advance(2);
    Settings::Audio::PreviewBgm.Set({{false, false, false, false}});  // which may still be loading when the belongings are counted
    std::array<int, 3> left[2];  // the program's own pictures come with the first play, and stay
    for (auto& belongings : left) {
        Play();
        EXPECT_THAT(device.Texts(), testing::Contains("1000000"));
        LeaveResult();
        belongings = CountBelongings();
    }
    EXPECT_EQ(left[0], left[1]);
}
