#include <gtest/gtest.h>
#include <minizip/zip.h>

#include <filesystem>
#include <fstream>
#include <future>

#include "base/Frame.h"
#include "crypto/Crypto.h"
#include "files/BackgroundWrites.h"
#include "files/DataFolder.h"
#include "files/Files.h"
#include "files/Gzip.h"
#include "files/Zip.h"
#include "support/Frames.h"
#include "support/FullDisk.h"
#include "support/TestFolder.h"

using namespace Vantrel;

namespace {

class FilesTest : public testing::Test {
protected:
    TestFolder folder;
};

std::string Repeated(size_t size) {
    std::string text(size, 'a');
    for (size_t i = 0; i < size; i += 7) text[i] = static_cast<char>(i * i >> 3);
    return text;
}

}  // namespace

TEST_F(FilesTest, AFileIsReplacedInOneStepAndLeavesNothingBesideIt) {
    std::string path = folder / "deep/down/file";
    Files::Write(path, "first");
    Files::Write(path, std::string_view("a\0b", 3), Files::Flush::BeforeReplacing);
    EXPECT_EQ(Files::Read(path), std::string("a\0b", 3));
    EXPECT_EQ(Files::List(folder / "deep/down").size(), 1u);
    EXPECT_TRUE(Files::List(folder / "Temp").empty());
    EXPECT_THROW(Files::Write(folder / "deep", "x"), Error) << "a folder is never replaced";
    EXPECT_THROW(Files::Read(folder / "deep"), Error);
    EXPECT_THROW(Files::Read(folder / "none"), Error);
}

TEST_F(FilesTest, AWriteThatRunsOutOfRoomLeavesTheOldContent) {
    std::string path = folder / "file", exported = folder / "exported/file", large = folder / "large";
    Files::Write(path, "old");
    Files::Write(large, Repeated(5000));
    std::filesystem::create_directory(folder / "exported");
    Files::Export(path, exported);
    {
        FullDisk full(1000);
        EXPECT_THROW(Files::Write(path, Repeated(5000)), Error);
        EXPECT_THROW(Files::Export(large, exported), Error);
    }
    EXPECT_EQ(Files::Read(path), "old");
    EXPECT_TRUE(Files::List(folder / "Temp").empty());

    EXPECT_EQ(Files::Read(exported), "old");
    EXPECT_EQ(Files::List(folder / "exported").size(), 1u);
    Files::Export(large, exported);
    EXPECT_EQ(Files::Read(exported), Repeated(5000));
    mode_t hidden = umask(022);
    umask(hidden);
    EXPECT_EQ(std::filesystem::status(exported).permissions(), std::filesystem::perms(0666 & ~hidden)) << "as any new file";
}

TEST_F(FilesTest, AFolderThatOnlyOthersMayWriteToIsLikeAFullDisk) {
    std::filesystem::create_directory(folder / "Temp");
    std::filesystem::permissions(folder / "Temp", std::filesystem::perms::owner_read | std::filesystem::perms::owner_exec);
    uid_t user = geteuid();
    bool isRoot = seteuid(65534) == 0;  // root could write anywhere
    EXPECT_THROW(Files::Write(folder / "file", "new"), Files::DiskError);
    if (isRoot) EXPECT_EQ(seteuid(user), 0);
}

TEST_F(FilesTest, AFolderMayLieOnAnotherDisk) {
    std::filesystem::path other = "/dev/shm/vantrel-test-" + std::to_string(getpid());
    std::filesystem::create_directory(other);
    std::filesystem::create_directory_symlink(other, folder / "Linked");
    Files::Write(folder / "Linked/deep/file", "first", Files::Flush::BeforeReplacing);
    Files::Write(folder / "Linked/deep/file", "second");
    EXPECT_EQ(Files::Read(other / "deep/file"), "second");
    EXPECT_EQ(Files::List(other / "deep").size(), 1u);
    std::filesystem::remove_all(other);
}

TEST_F(FilesTest, OfManyWritesInTheBackgroundTheLastCounts) {
    for (int i = 0; i <= 1000; ++i) {
        for (const char* name : {"a", "b"}) Files::WriteLater(folder / name, [i] { return std::to_string(i); });
        if (i % 100 == 0) {
            Files::FinishWrites();
            EXPECT_EQ(Files::Read(folder / "a"), std::to_string(i));
        }
    }
    Files::WriteLater(folder / "b", [] { return std::nullopt; });
    Files::FinishWrites();
    EXPECT_EQ(Files::Read(folder / "a"), "1000");
    EXPECT_FALSE(Files::Exists(folder / "b"));
}

TEST_F(FilesTest, ASliderNeitherWaitsForTheDiskNorKeepsItBusy) {
    std::promise<void> disk;
    std::atomic<int> writes = 0;
    auto write = [&writes, main = std::this_thread::get_id(), isFree = disk.get_future().share()](int value) {
        if (std::this_thread::get_id() != main) {
            ++writes;
            isFree.wait();
        }
        return std::to_string(value);
    };
    for (int frame = 0; frame < 300; ++frame) {  // in three seconds
        Files::WriteLater(folder / "file", std::bind_front(write, frame));
        EXPECT_EQ(Files::ReadLatest(folder / "file"), std::to_string(frame));
        RunFrame();
        if (frame == 100) disk.set_value();
    }
    Files::FinishWrites();
    EXPECT_EQ(Files::Read(folder / "file"), "299");
    EXPECT_LE(writes, 4);
}

TEST_F(FilesTest, ASliderDoesNotFillTheLogWhenTheDiskIsFull) {
    std::atomic<int> lines = 0;
    auto before = SetLogSink([&](LogLevel, std::string_view) { ++lines; });
    FullDisk full;
    for (int frame = 0; frame < 300; ++frame) {  // in three seconds
        Files::WriteLater(folder / "file", [] { return "x"; });
        RunFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));  // time for the write to fail
    }
    Files::FinishWrites();
    SetLogSink(before);
    EXPECT_GE(lines, 1);
    EXPECT_LE(lines, 5);
}

TEST_F(FilesTest, SomeFileSystemsCannotFlushAFolder) { EXPECT_NO_THROW(Files::FlushFiles("/proc/self", {})); }

TEST_F(FilesTest, DeletingFollowsNoLinksAndTakesNoFolderForAFile) {
    Files::Write(folder / "kept/file", "x");
    Files::CreateFolder(folder / "old");
    std::filesystem::create_directory_symlink(folder / "kept", folder / "old/link");
    EXPECT_THROW(Files::Delete(folder / "old"), Error);
    Files::DeleteFolder(folder / "old");
    EXPECT_FALSE(std::filesystem::exists(folder / "old"));
    EXPECT_TRUE(Files::Exists(folder / "kept/file"));
    EXPECT_NO_THROW(Files::Delete(folder / "none"));
    EXPECT_NO_THROW(Files::Delete(folder / "kept/file/below"));
    EXPECT_NO_THROW(Files::DeleteFolder(folder / "none"));
}

TEST_F(FilesTest, AFolderThatCannotBeReadIsNotEmpty) {
    Files::Write(folder / "file", "x");
    EXPECT_THROW(Files::List(folder / "file"), Error);
    EXPECT_TRUE(Files::List(folder / "none").empty());
}

TEST_F(FilesTest, AFileSetAsideMakesRoomForANewOne) {
    for (const char* content : {"first", "second"}) {
        Files::Write(folder / "list", content);
        Files::SetAside(folder / "list");
    }
    EXPECT_FALSE(Files::Exists(folder / "list"));
    auto left = Files::List(folder / "");
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(Files::Read(folder / left[0].name), "second");
    EXPECT_NO_THROW(Files::SetAside(folder / "list"));
}

TEST_F(FilesTest, AnInstanceHandsItsLinkToTheOneThatCameFirst) {
    std::vector<std::string> links;
    auto first = Files::Instance::Claim("", [&](std::string link) { links.push_back(std::move(link)); });
    ASSERT_TRUE(first);
    EXPECT_FALSE(Files::Instance::Claim("vantrel://a", nullptr));
    EXPECT_FALSE(Files::Instance::Claim("", nullptr));
    while (links.size() < 2) {
        Frame::Begin(Frame::Time() + 1);
        Frame::RunDue();
    }
    EXPECT_EQ(links, (std::vector<std::string>{"vantrel://a", ""}));
    first->StopListening();
    EXPECT_THROW(Files::Instance::Claim("", nullptr, std::chrono::milliseconds(20)), Error) << "the first one hangs";
    auto waiting = std::async(std::launch::async, [&] { return Files::Instance::Claim("vantrel://b", nullptr); });
    EXPECT_EQ(waiting.wait_for(std::chrono::milliseconds(50)), std::future_status::timeout);
    first.reset();
    EXPECT_TRUE(waiting.get()) << "who comes while the first one ends gets the folder";
}

TEST_F(FilesTest, GzipStreamsReadBackAndDamagedOnesFail) {
    for (size_t size : {0, 1, 100'000, 5'000'000}) {
        std::string bytes = Repeated(size), stream = Files::Gzip(bytes);
        EXPECT_EQ(Files::Gunzip(stream), bytes);
        EXPECT_EQ(Files::Gunzip(stream + stream), bytes + bytes);
        EXPECT_EQ(Files::Gunzip(stream + "rest"), bytes);
        EXPECT_EQ(stream.substr(4, 4), std::string(4, '\0')) << "no time in the header";
    }
    EXPECT_EQ(Files::Gunzip(*Crypto::FromBase64("H4sIAAAAAAAAA0tMSgYAwkEkNQMAAAA=")), "abc") << "written by gzip";
    std::string stream = Files::Gzip("some text");
    std::string wrongSum = stream;
    wrongSum[wrongSum.size() - 6] ^= 1;
    for (const std::string& bad : {std::string(), std::string("{}"), stream.substr(0, 12), wrongSum}) {
        EXPECT_THROW(Files::Gunzip(bad), Error);
    }
    EXPECT_THROW(Files::Gunzip(Files::Gzip(std::string(3'000'000, ' ')), 1'000'000), Error);
}

TEST_F(FilesTest, ArchivesReadBackEntryByEntry) {
    std::string path = folder / "package";
    Files::ZipWriter writer(path);
    writer.Add("vantrel/a%20b", "text");
    writer.Add("big", Repeated(300'000));
    writer.Add("empty", "");
    writer.Add("dropped")->Write("a copy that broke off");
    EXPECT_THROW(Files::ZipReader{path}, Error) << "not finished yet";
    writer.Close();
    EXPECT_THROW(Files::ZipWriter{path}, Error);
    EXPECT_EQ(Files::Read(path).substr(10, 4), std::string("\0\0\x21\0", 4)) << "the entries' time and day, 1 January 1980";

    Files::ZipReader reader(path);
    EXPECT_EQ(reader.Names(), (std::vector<std::string>{"vantrel/a%20b", "big", "empty"}));
    EXPECT_FALSE(reader.Has("BIG"));
    EXPECT_THROW(reader.Open("vantrel/a b"), Error);
    Files::Delete(path);
    auto text = reader.Open("vantrel/a%20b"), big = reader.Open("big");
    char letters[8];
    EXPECT_EQ(big->Length(), 300'000);
    EXPECT_EQ(big->Read(letters, 8), 8u);
    EXPECT_EQ(std::string_view(letters, text->Read(letters, 8)), "text") << "entries are read side by side";
    EXPECT_EQ(text->Read(letters, 8), 0u);
    EXPECT_EQ(reader.Read("big"), Repeated(300'000));
    EXPECT_EQ(reader.Read("empty"), "");
    EXPECT_THROW(reader.Read("big", 1000), Error);
}

TEST_F(FilesTest, ArchivesMayHoldMoreThanFourGigabytesAndAnyNumberOfEntries) {
    Files::Write(folder / "large", "");
    std::filesystem::resize_file(folder / "large", 5'000'000'000);  // a hole, which takes no room on the disk
    zipFile large = zipOpen64((folder / "large").c_str(), APPEND_STATUS_CREATEAFTER);
    constexpr std::string_view Times("UT\1\0\0", 5);  // what some programs add to each entry
    zipOpenNewFileInZip64(
        large, "entry", nullptr, nullptr, 0, Times.data(), Times.size(), nullptr, Z_DEFLATED, Z_BEST_SPEED, 0);
    zipWriteInFileInZip(large, "text", 4);
    zipClose(large, nullptr);
    EXPECT_EQ(Files::ZipReader(folder / "large").Read("entry"), "text");

    Files::ZipWriter many(folder / "many");
    for (int i = 0; i < 65'536; ++i) many.Add(std::to_string(i), "");
    many.Close();
    EXPECT_EQ(Files::ZipReader(folder / "many").Names().size(), 65'536u);
    std::string damaged = std::string(10'000'000, '\0') + Files::Read(folder / "many");
    Files::Write(folder / "many", damaged);
    EXPECT_EQ(Files::ZipReader(folder / "many").Names().size(), 65'536u) << "behind something else";
    damaged[damaged.rfind("PK\1\2")] = '?';  // where the last entry is described
    Files::Write(folder / "many", damaged);
    EXPECT_THROW(Files::ZipReader{folder / "many"}, Error);
}

TEST_F(FilesTest, AnArchiveThatTheDiskHadNoRoomForIsNeverFinished) {
    Files::ZipWriter writer(folder / "package");
    {
        FullDisk full(1000);
        EXPECT_THROW(writer.Add("big", Repeated(300'000)), Error);
    }
    EXPECT_THROW(writer.Add("small", "text"), Error);
    EXPECT_THROW(writer.Close(), Error);
}

TEST_F(FilesTest, DamagedArchivesEndInErrors) {
    std::string path = folder / "package";
    Files::ZipWriter writer(path);
    writer.Add("entry", Repeated(3000));
    writer.Close();
    const std::string whole = Files::Read(path);
    for (size_t at = 0; at < whole.size(); at += 11) {
        for (bool cut : {false, true}) {
            std::string damaged = cut ? whole.substr(0, at) : whole;
            if (!cut) damaged[at] ^= 0x55;
            Files::Write(path, damaged);
            try {
                std::string content = Files::ZipReader(path).Read("entry");
                EXPECT_EQ(content, Repeated(3000)) << at;
            } catch (const Error&) {
            }
        }
    }
    // An archive's author can state any length for an entry.
    for (int difference : {-1, 1}) {
        std::string lying = whole;
        size_t length = whole.find("PK\1\2") + 24;
        lying[length] = static_cast<char>(lying[length] + difference);
        Files::Write(path, lying);
        EXPECT_THROW(Files::ZipReader(path).Read("entry"), Error);
    }
    std::string lastOfTwo = whole;
    lastOfTwo[whole.rfind("PK\5\6") + 4] = 1;
    for (const std::string& bad : {lastOfTwo, std::string("no archive")}) {
        Files::Write(path, bad);
        EXPECT_THROW(Files::ZipReader{path}, Error);
    }
    Files::Delete(path);
    Files::ZipWriter(path).Close();
    EXPECT_TRUE(Files::ZipReader(path).Names().empty());
}
