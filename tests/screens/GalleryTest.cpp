#include <gtest/gtest.h>

#include "AppData/CustomServers.h"
#include "base/Frame.h"
#include "base/Workers.h"
#include "gallery/Gallery.h"
#include "loop/FrameLoop.h"
#include "support/LiveCounts.h"
#include "support/StartedApp.h"

using namespace Vantrel;

// Each test opens a share of the pages, since all of them together take long on a busy machine.
constexpr int Shares = 4;
class PagesTest : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(, PagesTest, testing::Range(0, Shares));

// The first visit to a page may leave things for the next one, such as templates.
TEST_P(PagesTest, LeaveNothingBehind) {
    StartedApp app;
    auto open = [&](const std::string& name) {
        Gallery::Show(name);
        app.device.Advance(1);
        Workers::Stop();  // waits for their work
        app.device.Advance(0.1);
    };
    const std::string plain = Gallery::Pages().begin()->first;
    for (int number = 0; auto& [name, make] : Gallery::Pages()) {
        if (number++ % Shares != GetParam() || name.starts_with("server-")) continue;  // the server may still be answering
        open(name);
        open(plain);
        LiveCounts before;
        open(name);
        open(plain);
        EXPECT_EQ(LiveCounts(), before) << name;
    }
}

TEST(GalleryTest, OpensBesideTheGameAndLeavesThePlayersDataAlone) {
    for (auto* display : {"DISPLAY", "WAYLAND_DISPLAY"}) unsetenv(display);
    TestFolder player;
    auto game = Files::Instance::Claim("", [](const std::string&) {});
    bool isOpen = false;
    constexpr auto UseIt = [](bool* isOpen) -> Task<> {
        co_await Frame::Until([] { return Scene::Object::Find("Lifecycle") != nullptr; });
        AppData::CustomServers::RemoveAt(0);
        *isOpen = true;
        Loop::Quit();
    };
    Spawn(UseIt(&isOpen));
    EXPECT_EQ(Gallery::RunInWindow(), 0);
    EXPECT_TRUE(isOpen);
    std::set<std::string> kept;
    for (auto& entry : std::filesystem::directory_iterator(player / "")) kept.insert(entry.path().filename());
    EXPECT_EQ(kept, std::set<std::string>{"Running"});
}

TEST(GalleryTest, ArrowKeysTurnEveryPageAlsoOneInUse) {
    StartedApp app;
    Gallery::Open();
    for (auto page = Gallery::Pages().find("play"); !page->first.starts_with("server-"); ++page) {
        app.device.Advance(0.5);
        EXPECT_TRUE(app.device.Shows(Join("←   ", page->first, "   →")));
        app.device.Tap({1400, 400});
        app.device.PressKey(Loop::Key::Right);
    }
    Gallery::Close();
}
