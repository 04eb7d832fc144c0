#include <gtest/gtest.h>

#include "Storage/StoreKinds.h"
#include "support/Frames.h"
#include "support/FullDisk.h"
#include "support/KilledProgram.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Storage;

namespace {

ENUMERATION(Shape, Arcade, ErrorHeatmap);

struct Place {
    RECORD(Place, (String, name, Needed), (float, x, Needed))
};
RECORDS(Place)

class StoreTest : public testing::Test {
protected:
    TestFolder folder;
    std::string path = folder / "deep/folder/file";

    // The value is stored as these bytes and read back. Damaged files read as the default, and the default has no file.
    template <class Kind, class T>
    void Check(Kind store, T value, const char* bytes, std::initializer_list<const char*> damaged) {
        T defaultValue = store.data;
        store.data = value;
        store.Save();
        Files::FinishWrites();
        EXPECT_EQ(Files::Read(path), bytes);
        store.data = defaultValue;
        store.Load();
        EXPECT_EQ(Json::SerializeWrapped(store.data), Json::SerializeWrapped(value)) << bytes;
        for (const char* bad : damaged) {
            Files::Write(path, bad);
            store.Load();
            EXPECT_EQ(Json::SerializeWrapped(store.data), Json::SerializeWrapped(defaultValue)) << bad;
            EXPECT_TRUE(Files::Exists(path)) << "stays until the next save";
        }
        store.Save();
        Files::FinishWrites();
        EXPECT_FALSE(Files::Exists(path)) << bytes;
        EXPECT_NO_THROW(Await(store.Finish()));
    }
};

}  // namespace

TEST_F(StoreTest, EachKindHasItsFormAndItsDefault) {
    using Flags = OrderedMap<String, bool>;
    Check(JsonStore<Place>(path), Shared<Place>(Place{"a", 0.5f}), R"({"name":"a","x":0.5})",
        {"", "null", "{", R"({"name":"a"})", R"({"name":null,"x":1})"});
    Check(ListStore<String>(path), List<String>{"a", "b"}, R"({"value":["a","b"]})",
        {R"({"value":null})", "{}", "null", "[]"});
    Check(ArrayStore<int>(path), Array<int>{1, 2}, R"({"value":[1,2]})", {"{}", R"({"value":["a"]})"});
    Check(DictionaryStore<bool>(path), Flags{{"x", true}}, R"({"value":[{"key":"x","value":true}]})",
        {R"({"value":[{"key":"x"}]})", R"({"value":[{"key":null,"value":true}]})",
            R"({"value":[{"key":"x","value":null}]})", R"({"value":[null]})"});
    Check(ConfigurationStore<bool>(false, path), true, R"({"value":true})", {"", "true", R"({"value":null})"});
    Check(ConfigurationStore<float>(1, path), 0.1f, R"({"value":0.1})", {R"({"value":"a"})"});
    Check(ConfigurationStore<String>("a", path), String(""), R"({"value":""})", {R"({"value":null})"});
    Check(ConfigurationStore<Place>({"a", 1}, path), Place{"b", 1}, R"({"name":"b","x":1})", {"null"});
    Check(ConfigurationStore<Shape>(Shape::ErrorHeatmap, path), Shape::Arcade, "arcade",
        {"arcade\n", "\"arcade\"", "Arcade", "0"});
}

TEST_F(StoreTest, AnElementThatMakesNoSenseCostsOnlyItself) {
    Files::Write(path, R"({"value":[null,{"name":null,"x":1},{"name":"a","x":1}]})");
    ListStore<Shared<Place>> list(path);
    list.Load();
    ASSERT_EQ(list.data.Size(), 1);
    EXPECT_EQ(list.data[0]->name, "a");
    Files::Write(path,
        R"({"value":[{"key":"a","value":null},{"key":"b","value":{"name":"x","x":1}},{"key":"b","value":{"name":"y","x":1}}]})");
    DictionaryStore<Place> dictionary(path);
    dictionary.Load();
    ASSERT_EQ(dictionary.data.Size(), 1);
    EXPECT_EQ(dictionary.data["b"].name, "y") << "the later of two";
}

TEST_F(StoreTest, WhatTheUserGatheredIsSetAsideBeforeItIsOverwritten) {
    for (auto unreadable : {Unreadable::Replace, Unreadable::SetAside}) {
        Files::Write(path, "my things");
        ListStore<String> store(path, unreadable);
        store.Load();
        store.data.Items().push_back("new");
        store.Save();
        store.Save();
        Files::FinishWrites();
        EXPECT_EQ(Files::List(folder / "deep/folder").size(), unreadable == Unreadable::SetAside ? 2u : 1u);
    }
}

TEST_F(StoreTest, NothingCountsAsKeptWhileTheOldFileCannotBeSetAside) {
    Files::Write(path, "my things");
    Files::CreateFolder(path + "%-unreadable");
    ListStore<String> store(path, Unreadable::SetAside);
    store.Load();
    store.data.Items().push_back("new");
    store.Save();
    EXPECT_THROW(Await(store.Finish()), Error);
    Files::DeleteFolder(path + "%-unreadable");
    EXPECT_NO_THROW(Await(store.Finish()));
    EXPECT_EQ(Files::Read(path), R"({"value":["new"]})");
}

TEST_F(StoreTest, WhatTheDiskHasNoRoomForIsKeptUntilItHas) {
    for (const char* item : {"a", "b"}) {
        FullDisk full;
        ListStore<String> store(path);
        store.Load();
        store.data.Items().push_back(item);
        store.Save();
        EXPECT_THROW(Await(store.Finish()), Files::DiskError);
    }
    EXPECT_FALSE(Files::Exists(path));
    RunFramesUntil([&] { return Files::Exists(path); });
    EXPECT_EQ(Files::Read(path), R"({"value":["a","b"]})");
}

TEST_F(StoreTest, WhatTheDiskHasNoRoomForIsReadWhileItIsTriedAgain) {
    ListStore<String> store(path), other(path);
    store.data.Items().push_back("a");
    FullDisk full;
    store.Save();
    std::jthread trying([this](std::stop_token end) {
        while (!end.stop_requested()) Files::FinishWrites(path);
    });
    for (int i = 0; i < 1000; ++i) {
        other.Load();
        ASSERT_EQ(other.data.Size(), 1) << i;
    }
}

TEST_F(StoreTest, WhatWasSavedSurvivesAProgramThatIsKilled) {
    auto load = [&] {
        ListStore<int> store(path);
        store.Load();
        return store;
    };
    KillAgainAndAgain(
        [&](int, const Report& report) {
            for (auto store = load();;) {
                store.data.Items().push_back(store.data.Size());
                store.Save();
                Files::FinishWrites();
                report(std::to_string(store.data.Size()));
            }
        },
        [&](const std::string& size) { EXPECT_GE(load().data.Size(), std::stoi(size)); });
}
