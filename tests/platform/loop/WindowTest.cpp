#include "loop/Window.h"

#include <gtest/gtest.h>

#include "base/Error.h"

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
