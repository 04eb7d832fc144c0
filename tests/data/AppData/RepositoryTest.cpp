#include "Resources/Repository.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <ctime>

#include "files/Files.h"
#include "support/Frames.h"
#include "support/KilledProgram.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::AppData;

TEST(Repository, KeepsBytesUnderTheirHash) {
    TestFolder folder;
    const String Abc = "a9993e364706816aba3e25717850c26c9cd0d89d";
    EXPECT_FALSE(Repository::Has(Abc));
    EXPECT_EQ(Await(Repository::Save(std::string("abc"))), Abc);
    EXPECT_EQ(Await(Repository::Save(std::string())), "da39a3ee5e6b4b0d3255bfef95601890afd80709");
    EXPECT_TRUE(Repository::Has(Abc));
    String document = Await(Repository::SaveJson(Array<int>{1, 2}));
    EXPECT_EQ(Files::Gunzip(Files::Read(Repository::GetPath(document).ToStd())), "[1,2]");
    EXPECT_EQ(Files::Read(Repository::GetPath(Abc).ToStd()), "abc");
    for (const char* text : {"", ".", "..", "../AppData/User", "A9993E364706816ABA3E25717850C26C9CD0D89D"}) {
        EXPECT_FALSE(Repository::Has(text)) << text;
        EXPECT_THROW(Repository::GetPath(text), Error) << text;
    }
    EXPECT_FALSE(Repository::Has(nullptr));

    Files::Write(Repository::GetPath(Abc).ToStd(), "ab");  // as a broken disk may leave it
    EXPECT_EQ(Await(Repository::Save(std::string("abc"))), Abc);
    EXPECT_EQ(Files::Read(Repository::GetPath(Abc).ToStd()), "abc");

    Files::DeleteFolder(folder / "Repository");
    Files::Write(folder / "Repository", "in the way");
    EXPECT_EQ(Await(Repository::Save(std::string("abc"))), nullptr);
}

TEST(Repository, WhatAPowerCutHasLeftUnfinishedIsHadAgain) {
    TestFolder folder;
    auto pathOf = [](const char* content) { return Repository::GetPath(Repository::GetHash(content)).ToStd(); };
    auto write = [&](const char* content, const char* found, time_t written, time_t used) {
        Files::Write(pathOf(content), found);
        timespec times[2] = {{used, 0}, {written, 0}};
        utimensat(AT_FDCWD, pathOf(content).c_str(), times, 0);
    };
    time_t now = time(nullptr);
    write("whole", "whole", 1000, 1000);
    write("short", "sho", 950, 950);
    write("in use", "in", 1000, now + 100);  // used only by this run, so not checked yet
    write("from long before", "from", 100, 100);  // too old to be damaged by the power cut
    write("used since", "used", 1000, now);
    write("used later", "later", 1000, 1200);  // read later than two minutes after it was written, so it was on the disk
    Await(Repository::RepairAfterPowerCut());
    EXPECT_TRUE(Files::Exists(pathOf("whole")));
    for (const char* content : {"short", "in use"}) EXPECT_FALSE(Files::Exists(pathOf(content))) << content;
    for (const char* content : {"from long before", "used since", "used later"}) {
        EXPECT_TRUE(Files::Exists(pathOf(content))) << content;
    }
}

TEST(Repository, WhatIsDownloadedWhileTheOldFileIsRepairedStays) {
    TestFolder folder;
    String hash = Repository::GetHash("whole");
    Files::Write(Repository::GetPath(hash).ToStd(), "");
    std::filesystem::resize_file(Repository::GetPath(hash).ToStd(), 100 << 20);  // takes a while to read
    std::jthread repair([&] { Repository::Repair(hash.ToStd()); });
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_EQ(Await(Repository::Save(std::string("whole"))), hash);
    repair.join();
    EXPECT_TRUE(Repository::Has(hash));
}

TEST(Repository, NoFileEverHoldsAnythingElseWhenTheProgramIsKilled) {
    TestFolder folder;
    KillAgainAndAgain(
        [](int round, const Report& report) {
            for (int i = 0;; ++i) {
                std::string bytes =
                    std::to_string(round) + "-" + std::to_string(i) + std::string(i * 997 % 200'000, 'x');
                report(Await(Repository::Save(bytes)).ToStd());
            }
        },
        [](const std::string& hash) { EXPECT_TRUE(Repository::Has(hash)) << "was reported as saved"; });
    auto files = Files::List(folder / "Repository");
    EXPECT_GT(files.size(), 0u);
    for (auto& file : files)
        EXPECT_EQ(Repository::GetHash(Files::Read(folder / "Repository/" + file.name)), String(file.name));
}
