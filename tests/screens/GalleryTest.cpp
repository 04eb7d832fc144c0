#include <gtest/gtest.h>

#include "base/Workers.h"
#include "gallery/Gallery.h"
#include "support/LiveCounts.h"
#include "support/StartedApp.h"

using namespace Vantrel;

// Whatever a page has built the first time, such as templates, is kept for the next time.
TEST(GalleryTest, PagesLeaveNothingBehind) {
    StartedApp app;
    auto open = [&](const std::string& name) {
        Gallery::Show(name);
        app.device.Advance(1);
        Workers::Stop();  // when they are done
        app.device.Advance(0.1);
    };
    const std::string plain = Gallery::Pages().begin()->first;
    for (auto& [name, make] : Gallery::Pages()) {
        if (name.starts_with("server-")) continue;  // the server may still be answering
        open(name);
        open(plain);
        LiveCounts before;
        open(name);
        open(plain);
        EXPECT_EQ(LiveCounts(), before) << name;
    }
}
