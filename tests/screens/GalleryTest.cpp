#include <gtest/gtest.h>

#include "base/Workers.h"
#include "gallery/Gallery.h"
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
    struct Counts {
        int widgets = UI::Widget::Live(), objects = Scene::Object::Live(), textures = Draw::Texture::Live();
        int values = Reactivity::CellBase::Live();
        bool operator==(const Counts&) const = default;
    };
    const std::string plain = Gallery::Pages().begin()->first;
    for (auto& [name, make] : Gallery::Pages()) {
        if (name.starts_with("server-")) continue;  // the server may still be answering
        open(name);
        open(plain);
        Counts before;
        open(name);
        open(plain);
        Counts after;
        EXPECT_EQ(after, before) << name << ": " << after.widgets - before.widgets << " widgets, "
            << after.objects - before.objects << " objects, " << after.textures - before.textures << " textures, "
            << after.values - before.values << " values";
    }
}
