// What players come for, from the home menu on, in the words and with the fingers that they have.
#include <gmock/gmock.h>

#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Home/Home.h"
#include "Routing/MainRouter.h"
#include "Settings/Settings.h"
#include "Storage/CollectionDataStore.h"
#include "support/SamplePlay.h"
#include "support/StartedApp.h"

using namespace Vantrel;

namespace {

struct StoryTest : testing::Test {
    StartedApp app{800, 2000};  // so high that nothing has to be scrolled
    Device& device = app.device;
    std::optional<Tests::SamplePlay> fingers;

    // When the screen that shows it has come to rest.
    void Tap(const String& text) {
        device.WaitFor(text);
        device.Advance(1);
        device.TapOn(text);
        device.Advance(1);
    }
    void OpenHome() { New<Routing::MainRouter>()->Main(true)->Activate()->Push(Routes::Home); }

    // From the tap on Play to the last note.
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
};

}  // namespace

TEST_F(StoryTest, ALevelIsFoundPlayedHandedInAndKept) {
    Testing::ContentServer server(Testing::Content::SampleServer());
    AppData::CustomServers::Add(AppData::CustomServer{.address = server.Address(), .name = "Lanterns"});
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
    for (auto* text : {"Create", "Next", "Confirm"}) Tap(text);
    device.WaitFor("Level Result Submitted");
    device.Advance(2);  // back to the result
    LeaveResult();
    for (auto* text : {"Save", "Next"}) Tap(text);
    device.WaitUntil([] { return Storage::CollectionDataStore("mine").GetData().levels.Size() == 1; });
    device.Advance(2);
}
