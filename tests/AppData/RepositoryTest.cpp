#include "AppData/Repository.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>

#include "base/Workers.h"
#include "files/Files.h"
#include "support/Frames.h"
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
    EXPECT_EQ(Files::Read(Repository::GetPath(Abc).ToStd()), "abc");
    for (const char* text : {"", ".", "..", "../AppData/User", "A9993E364706816ABA3E25717850C26C9CD0D89D"}) {
        EXPECT_FALSE(Repository::Has(text)) << text;
        EXPECT_THROW(Repository::GetPath(text), Error) << text;
    }
    EXPECT_FALSE(Repository::Has(nullptr));

    Files::DeleteFolder(folder / "Repository");
    Files::Write(folder / "Repository", "in the way");
    EXPECT_EQ(Await(Repository::Save(std::string("abc"))), nullptr);
}

// Kills a program that saves without a pause, at moments that differ each time. VANTREL_KILLS sets how often.
TEST(Repository, NoFileEverHoldsAnythingElseWhenTheProgramIsKilled) {
    TestFolder folder;
    const char* wanted = std::getenv("VANTREL_KILLS");
    std::mt19937 random(1);
    Workers::Stop();  // a child has none of the threads
    for (int round = 0, rounds = wanted ? atoi(wanted) : 15; round < rounds; ++round) {
        int saved[2];
        ASSERT_EQ(pipe(saved), 0);
        pid_t child = fork();
        if (child == 0) {
            for (int i = 0;; ++i) {
                std::string bytes = std::to_string(round) + "-" + std::to_string(i) + std::string(static_cast<size_t>(i) * 997 % 200'000, 'x');
                String hash = Await(Repository::Save(bytes));
                if (write(saved[1], hash.Data(), 40) != 40) _exit(1);
            }
        }
        close(saved[1]);
        usleep(random() % 30'000);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        char hash[41] = "";
        while (read(saved[0], hash, 40) == 40) EXPECT_TRUE(Repository::Has(hash)) << "was reported as saved";
        close(saved[0]);
    }
    auto files = Files::List(folder / "Repository");
    EXPECT_GT(files.size(), 0u);
    for (auto& file : files) EXPECT_EQ(Repository::GetHash(Files::Read(folder / "Repository/" + file.name)), String(file.name));
}
