#include "loop/Window.h"

#include <gtest/gtest.h>

#include "base/Error.h"
#include "loop/Display.h"

using namespace Vantrel;

TEST(Window, OnlyTheBrowserAndTheMailProgramOpenAddresses) {
    for (const char* address : {"http://h/", "https://h/a?b=%20;c&d", "mailto:a@b"}) {
        Loop::OpenOutside(address);
        EXPECT_EQ(Loop::OpenedOutside(), address);
    }
    for (const char* address : {"", "-h", "file:///etc/passwd", "https:///x", "vantrel://h", "ssh://h", "/bin/sh"}) {
        EXPECT_THROW(Loop::OpenOutside(address), Error) << address;
    }
    EXPECT_EQ(Loop::OpenedOutside(), "mailto:a@b");
}

TEST(Display, AHeldPictureFitsIntoAnyWindow) {
    Display::SetSize(1600, 800);
    Display::HoldSize(true);
    Display::SetSize(800, 800);
    EXPECT_EQ(Display::Width(), 1600);
    EXPECT_EQ(Display::PlaceInWindow(), (Rect{0, 200, 800, 400}));
    Display::HoldSize(false);
    EXPECT_EQ(Display::Width(), 800);
    EXPECT_EQ(Display::PlaceInWindow(), (Rect{0, 0, 800, 800}));
}
