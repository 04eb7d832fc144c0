#include "process/DesktopLinks.h"

#include <gmock/gmock.h>

#include "files/Files.h"
#include "support/Frames.h"
#include "support/TestFolder.h"

using namespace Vantrel;

namespace {

// Replaces the user's desktop by one with its own folders and an unknown name.
class DesktopLinksTest : public testing::Test {
protected:
    TestFolder folder;
    std::string path = std::getenv("PATH");
    DesktopLinksTest() {
        Replace("XDG_DATA_HOME", folder / "data");
        Replace("XDG_CONFIG_HOME", folder / "config");
        Replace("XDG_CURRENT_DESKTOP", "X-Generic");
    }
    ~DesktopLinksTest() override {
        for (auto& [name, value] : before_) value ? setenv(name, value->c_str(), 1) : unsetenv(name);
    }

    void Replace(const char* name, const std::string& value) {
        const char* old = std::getenv(name);
        before_.emplace_back(name, old ? std::optional<std::string>(old) : std::nullopt);
        setenv(name, value.c_str(), 1);
    }

private:
    std::vector<std::pair<const char*, std::optional<std::string>>> before_;
};

}  // namespace

TEST_F(DesktopLinksTest, TheDesktopIsToldOnceWhichProgramOpensOurLinks) {
    std::string entry = folder / "data/applications/vantrel.desktop", choices = folder / "config/mimeapps.list";
    Files::Write(folder / "config", "in the way");
    DesktopLinks::Register("vantrel");
    EXPECT_FALSE(Files::Exists(entry)) << "it is tried again at the next start";
    Files::Delete(folder / "config");
    DesktopLinks::Register("vantrel");
    std::string program = std::filesystem::read_symlink("/proc/self/exe");
    EXPECT_THAT(Files::Read(entry), testing::AllOf(testing::HasSubstr(program), testing::HasSubstr(" %u\n")));
    EXPECT_THAT(Files::Read(choices), testing::HasSubstr("x-scheme-handler/vantrel=vantrel.desktop"));

    Files::Delete(choices);
    DesktopLinks::Register("vantrel");
    EXPECT_FALSE(Files::Exists(choices)) << "the user may have chosen another program since";
    Files::Write(entry, "of a program that lay elsewhere");
    DesktopLinks::Register("vantrel");
    EXPECT_TRUE(Files::Exists(choices));
}

TEST_F(DesktopLinksTest, WhatTheDesktopCannotOpenIsKnown) {
    std::string command = folder / "xdg-open", seen = folder / "seen";
    auto open = [&](const char* outcome) {
        Files::Write(command, "#!/bin/sh\nprintf '%s|' \"$@\" > " + seen + "\n" + outcome + "\n");
        std::filesystem::permissions(command, std::filesystem::perms::owner_all);
        return Await(DesktopLinks::Open("https://h/a?b=$HOME c"));
    };
    Replace("PATH", folder / "");
    EXPECT_FALSE(Await(DesktopLinks::Open("https://h/"))) << "there is no such command";
    Replace("PATH", folder / (":" + path));
    EXPECT_FALSE(open("exit 4"));
    EXPECT_EQ(Files::Read(seen), "https://h/a?b=$HOME c|");
    EXPECT_TRUE(open("exit 0"));
}
