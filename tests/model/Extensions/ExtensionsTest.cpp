#include <gtest/gtest.h>

#include "Extensions/ArrayExtensions.h"
#include "Extensions/DictionaryExtensions.h"
#include "Extensions/StreamExtensions.h"
#include "Extensions/Texture2DExtensions.h"
#include "Reactivity/ReactivityUtils.h"
#include "base/Frame.h"
#include "base/Workers.h"
#include "files/Files.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Extensions;

static String Show(const Array<char>& array) { return std::string_view(array.Items().data(), array.Items().size()); }

TEST(ArrayExtensions, EditsGiveNewArraysAndLeaveTheOldOne) {
    const Array<char> a{'A', 'B', 'C', 'D'};
    struct {
        Array<char> edited;
        const char* expected;
    } cases[] = {
        {Move(a, 0, 2), "BCAD"}, {Move(a, 3, 1), "ADBC"}, {Swap(a, 0, 3), "DBCA"}, {Replace(a, 1, 'x'), "AxCD"},
        {Insert(a, 0, 'x'), "xABCD"}, {Insert(a, 4, 'x'), "ABCDx"}, {Push(a, 'x'), "ABCDx"}, {Remove(a, 2), "ABD"},
        {Pop(a), "ABC"}, {Pop(a, 4), ""}, {Concat(a, {'x', 'y'}), "ABCDxy"},
        {Map(a, [](char c, int i) { return char(c + i); }), "ACEG"},
    };
    for (auto& [edited, expected] : cases) EXPECT_EQ(Show(edited), expected);
    EXPECT_EQ(Show(a), "ABCD");

    EXPECT_EQ(Move(a, 2, 2), a);
    EXPECT_EQ(Swap(a, 1, 1), a);
    EXPECT_NE(Replace(a, 0, 'A'), a) << "a rebuilt array counts as a change";
    EXPECT_EQ(At(a, 4), 0);
    EXPECT_EQ(At(a, -1), 0);
    EXPECT_THROW(Insert(a, 5, 'x'), RangeError);
    EXPECT_THROW(Move(a, 4, 4), RangeError);
    EXPECT_THROW(Pop(a, 5), RangeError);
    EXPECT_EQ(NonNulls(Array<String>{nullptr, "", nullptr}).Size(), 1);
}

TEST(ArrayExtensions, MapInTurnWaitsForEachAndEndsWithAFailure) {
    std::vector<Completion<int>> calls;
    auto begin = [&calls](int) { return calls.emplace_back().GetTask(); };
    auto mapped = MapInTurn(Array<int>{1, 2}, begin), failing = MapInTurn(Array<int>{1, 2}, begin);
    ASSERT_EQ(calls.size(), 2u);
    Completion<int> first = calls[0], other = calls[1];
    first.TryComplete(10);
    ASSERT_EQ(calls.size(), 3u);
    Completion<int>(calls[2]).TryComplete(20);
    EXPECT_EQ(mapped.Result()[1], 20);
    other.TryFail(std::make_exception_ptr(Error("no")));
    EXPECT_THROW(failing.Result(), Error);
    EXPECT_EQ(calls.size(), 3u);
}

TEST(DictionaryExtensions, AddKeepsPlacesAndTakesNewValues) {
    OrderedMap<String, int> map{{"b", 1}, {"a", 2}};
    Add(map, {{"c", 3}, {"b", 4}});
    auto entries = Map(map, [](const String& key, int value) { return Join(key, ToText(value)); });
    EXPECT_EQ(entries[0], "b4");
    EXPECT_EQ(entries[2], "c3");
}

namespace {

// Returns its bytes in pieces, and each piece only when the test allows it.
struct SlowSource final : Files::Source {
    std::string bytes;
    int64_t stated;
    size_t position = 0;
    std::atomic<int> pieces = 0, allowed = 0;

    explicit SlowSource(std::string content) : bytes(std::move(content)), stated(std::ssize(bytes)) {}
    int64_t Length() const override { return stated; }
    size_t Read(char* into, size_t most) override {
        while (pieces >= allowed) std::this_thread::yield();
        ++pieces;
        size_t count = std::min(most, bytes.size() - position);
        std::copy_n(bytes.data() + position, count, into);
        position += count;
        return count;
    }
};

struct Memory : Files::Sink {
    std::string bytes;
    bool isClosed = false;
    void Write(std::string_view piece) override { bytes += piece; }
    void Close() override { isClosed = true; }
};

template <class T> void RunFramesUntilDone(const Task<T>& task) {
    while (!task.IsDone()) {
        Frame::Begin(Frame::Time() + 1);
        Frame::RunDue();
        std::this_thread::yield();
    }
}

std::string ManyBytes() {
    std::string bytes(200000, 0);
    for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<char>(i * i >> 7);
    return bytes;
}

}  // namespace

TEST(StreamExtensions, CopiesAllAndShowsProgressOnTheWay) {
    auto copy = std::make_shared<Memory>();
    auto source = std::make_shared<SlowSource>(ManyBytes());
    Ref<float> progress{-1.0f};
    std::vector<float> shown;
    Watch(progress, [&](float value) { shown.push_back(value); });
    auto copying = CopyAllTo(source, copy, progress, {});
    source->allowed = 1;
    while (progress.Get() == 0) {
        Frame::Begin(Frame::Time() + 1);
        Frame::RunDue();
    }
    source->allowed = 4;  // the last one finds the end
    RunFramesUntilDone(copying);
    copying.Result();
    EXPECT_EQ(copy->bytes, source->bytes);
    EXPECT_TRUE(copy->isClosed);
    EXPECT_EQ(shown.front(), 0);
    EXPECT_EQ(shown[1], 81920 / 200000.0f);
    EXPECT_EQ(shown.back(), 1);
}

TEST(StreamExtensions, CancelledAndShortOnesFailAndStayBelowOne) {
    auto source = std::make_shared<SlowSource>(ManyBytes());
    Ref<float> progress{0.0f};
    CancellationSource cancellation;
    auto copy = std::make_shared<Memory>();
    auto copying = CopyAllTo(source, copy, progress, cancellation.Token());
    cancellation.Cancel();
    source->allowed = 3;
    RunFramesUntilDone(copying);
    EXPECT_TRUE(copying.IsCancelled());
    EXPECT_LE(source->pieces, 1);
    EXPECT_LT(progress.Get(), 1);

    auto cutOff = std::make_shared<SlowSource>("abc");
    cutOff->stated = 4;
    cutOff->allowed = 9;
    auto failing = CopyAllTo(cutOff, copy, {}, {});
    RunFramesUntilDone(failing);
    EXPECT_THROW(failing.Result(), Error);
    EXPECT_FALSE(copy->isClosed);
}

TEST(StreamExtensions, ACopyEndsWithWhoeverWaitsForIt) {
    auto source = std::make_shared<SlowSource>(ManyBytes());
    auto copy = std::make_shared<Memory>();
    auto copying = CopyAllTo(source, copy, {}, {});
    Frame::CancelAll();
    EXPECT_TRUE(copying.IsCancelled());
    source->allowed = 9;
    Workers::Stop();
    EXPECT_LE(source->pieces, 1);
    EXPECT_FALSE(copy->isClosed);
}

TEST(StreamExtensions, ExtractFileReplacesAFileButNotForAMissingEntry) {
    TestFolder folder;
    Files::ZipWriter writer(folder / "sounds.zip");
    writer.Add("short", "abc");
    writer.Close();
    std::string target = folder / "clip";
    Files::Write(target, "longer than that");
    Files::ZipReader archive(folder / "sounds.zip");
    EXPECT_THROW(ExtractFile(archive, "missing", target), Error);
    EXPECT_EQ(Files::Read(target), "longer than that");
    ExtractFile(archive, "short", target);
    EXPECT_EQ(Files::Read(target), "abc");
}

TEST(Texture2DExtensions, RadiiComeCloseToTheDeviation) {
    struct {
        float deviation;
        std::array<int, 3> radii;
    } cases[] = {{0, {0, 0, 0}}, {1, {0, 0, 1}}, {2, {1, 1, 2}}, {10, {9, 9, 10}}, {108, {107, 107, 108}}};
    for (auto& [deviation, radii] : cases) EXPECT_EQ(GetGaussianRadiuses(deviation), radii) << deviation;
}

TEST(Texture2DExtensions, BlursAPointBothWaysAndLeavesAPlainPicture) {
    // A deviation of 1 makes one pass of radius 1 each way.
    std::vector<uint8_t> gray(81), colours(4 * 81, 0);
    gray[40] = 255;
    for (int c = 0; c < 4; ++c) colours[160 + c] = 255;
    GaussianBlur(gray, 9, 9, 1, 1 / 9.0f);
    GaussianBlur(colours, 9, 9, 1, 1 / 9.0f);
    for (int i = 0; i < 81; ++i) {
        bool isNear = std::abs(i / 9 - 4) <= 1 && std::abs(i % 9 - 4) <= 1;
        EXPECT_EQ(gray[i], isNear ? 28 : 0) << i;
        EXPECT_EQ(colours[4 * i + 3], gray[i]) << i;
    }
    std::vector<uint8_t> plain(4 * 7 * 5, 200), before = plain;
    for (float strength : {0.0f, 0.3f, 1e30f, std::nanf("")}) {
        GaussianBlur(plain, 7, 5, 16 / 9.0f, strength);
        EXPECT_EQ(plain, before) << strength;
    }
}
