#include "Transformers/CollectionTransformers.h"

#include <gtest/gtest.h>

#include "Resources/Repository.h"
#include "Collecting.h"
#include "Transformers/Packages.h"
#include "support/Errors.h"

using namespace Vantrel;
using namespace Vantrel::Transformers;
using Core::ItemType;

namespace {

// A level with all files that it may have, known by their addresses alone.
Testing::Content OneLevel() {
    Testing::Content content;
    auto level = content.MakeItem("levels", "l");
    level["preview"] = content.AddResource("l/preview");
    level["engine"]["rom"] = content.AddResource("l-engine/rom");
    content.AddItem("levels", level, "A description");
    content.ForgetHashes();
    return content;
}

class TransformersTest : public Collecting {
protected:
    Testing::Content content = OneLevel();
    Testing::ContentServer server{content};
    Client client = ClientOf(server);
    Shared<Core::IItem> level = SampleItem(ItemType::Level, "l");

    // The requests since the last call: files by their content, as "ITEM/MEMBER", and anything else by its path.
    std::vector<std::string> TakeRequests(Testing::LocalServer& from) {
        std::vector<std::string> requests;
        for (auto& line : from.TakeLines()) {
            std::string path = line.substr(0, line.find('?')), name = path.substr(path.rfind('/') + 1);
            requests.push_back(path.contains("/repository/") ? content.resources[name].Bytes() : path);
        }
        return requests;
    }
    std::string CoverPath() { return "/vantrel/repository/" + Testing::HashOf("l/cover"); }
};

}  // namespace

TEST_F(TransformersTest, SavingFetchesEveryFileInTurn) {
    Storage::CollectionDataStore store("c");
    Await(SaveItem(level, client, store, {}));
    std::vector<std::string> expected{"GET /vantrel/levels/l"};
    auto add = [&](std::string item, std::initializer_list<const char*> files) {
        for (auto* file : files) expected.push_back(item + "/" + file);
    };
    add("l-engine-skin", {"thumbnail", "data", "texture"});
    add("l-engine-background", {"thumbnail", "data", "image", "configuration"});
    add("l-engine-effect", {"thumbnail", "data", "audio"});
    add("l-engine-particle", {"thumbnail", "data", "texture"});
    add("l-engine", {"thumbnail", "playData", "watchData", "previewData", "tutorialData", "rom", "configuration"});
    add("l", {"cover", "bgm", "preview", "data"});
    EXPECT_EQ(TakeRequests(server), expected);

    Await(store.Finish());
    std::string file = Files::Read(hosts.folder / "Collections/c");
    EXPECT_FALSE(file.contains("\"url\"")) << file;
    auto saved = store.GetData().levels[0];
    EXPECT_EQ(saved->description, "A description");
    for (auto& hash : saved->item->GetHashes()) {
        EXPECT_EQ(AppData::Repository::GetHash(Files::Read(AppData::Repository::GetPath(hash).ToStd())), hash);
    }
    Await(SaveItem(level, client, store, {}));
    EXPECT_EQ(TakeRequests(server).size(), 1u) << "the files are here";
}

TEST_F(TransformersTest, AMissingFileEndsTheCopyUnlessTheItemLacksIt) {
    server.Serve(CoverPath(), {500, R"({"message":"Busy"})"});
    auto popups = New<ScriptedPopups>();
    Storage::CollectionDataStore gap("gap"), whole("whole");
    EXPECT_NE(ErrorOf([&] { Await(SaveItem(level, client, gap, {.router = popups})); }), "");
    EXPECT_EQ(popups->messages.size(), 1u);
    EXPECT_TRUE(gap.GetData().levels.IsEmpty());

    gap.Save(Await(New<CollectionCreateTransformer>(Web::RequestConfig())->Transform(level, client)), "");
    auto saved = gap.GetData().levels[0]->item.As<Core::LevelItem>();
    EXPECT_EQ(Json::Serialize(saved->cover), "{}");
    EXPECT_FALSE(saved->bgm->hash.IsNullOrEmpty());
    auto source = New<Clients::CollectionClient>("gap");
    EXPECT_EQ(Await(SaveItem(saved, source, Storage::CollectionDataStore("copy"), {.router = popups})), 1);
    EXPECT_EQ(popups->messages.size(), 1u) << "there is nothing to try again";
    auto post = *SampleItem(ItemType::Post, "p").As<Core::PostItem>();
    post.thumbnail = nullptr;
    gap.Save(post, "");
    EXPECT_EQ(Await(ExportPackage(source, KvxTransformMode::Full, hosts.folder / "gap.kvx", {})), 1)
        << "a post may lack its picture";

    auto collection = New<Clients::CollectionClient>("whole");
    auto known = *level.As<Core::LevelItem>();
    known.source = server.Address();
    whole.Save(known, "mine");
    EXPECT_NE(ErrorOf([&] { Await(UpdateItem(known, collection, {})); }), "");
    EXPECT_EQ(whole.GetData().levels[0]->item, Shared<Core::IItem>(known));
}

TEST_F(TransformersTest, ALongPlaylistIsCopiedInSeveralFrames) {
    auto playlist = *SampleItem(ItemType::Playlist, "p").As<Core::PlaylistItem>();
    playlist.levels = std::vector(100, level.As<Core::LevelItem>());
    auto copy = [&] { return New<CollectionCreateTransformer>(Web::RequestConfig())->Transform(playlist, nullptr); };
    Frame::SetRealTime([] { return Frame::Time(); });
    EXPECT_TRUE(copy().IsDone()) << "there is time for it";
    Frame::SetRealTime([now = Frame::Time()]() mutable { return now += 0.001; });
    EXPECT_FALSE(copy().IsDone());
    Frame::SetRealTime(nullptr);
}

TEST_F(TransformersTest, AnItemOfAnotherSourceIsReplacedOnlyIfTheUserWantsIt) {
    Testing::ContentServer other(content);
    Storage::CollectionDataStore store("c");
    auto popups = New<ScriptedPopups>();
    auto save = [&](Testing::LocalServer& from, const char* name) {
        popups->messages.clear();
        ErrorOf([&] { Await(SaveItem(SampleItem(ItemType::Level, name), ClientOf(from), store, {.router = popups})); });
        return popups->messages.size();
    };
    auto source = [&] { return store.GetData().levels[0]->item->Source(); };
    EXPECT_EQ(save(server, "l"), 0u);
    auto known = *store.GetData().levels[0]->item.As<Core::LevelItem>();
    known.title = "As it was, under another spelling of its address";
    known.source = Join(server.Address(), "/");
    store.Save(known, nullptr);
    EXPECT_EQ(save(server, "l"), 0u);
    EXPECT_EQ(save(other, "l"), 1u);
    EXPECT_EQ(source(), server.Address()) << "the user keeps it";
    popups->answers = {true};
    EXPECT_EQ(save(other, "l"), 1u);
    EXPECT_EQ(source(), other.Address());

    // A server can lie about its own address, and about the item that was requested.
    auto pretended = content;
    pretended.SetSource(other.Address());
    pretended.documents["vantrel/levels/l"]["item"]["title"] = "Another";
    Testing::ContentServer liar(pretended, 0, true);
    EXPECT_EQ(save(liar, "l"), 1u);
    content.documents["vantrel/levels/x"] = content.documents["vantrel/levels/l"];
    content.documents["vantrel/levels/x"]["item"]["title"] = "Another";
    Testing::ContentServer confused(content);
    EXPECT_EQ(save(confused, "x"), 1u);

    auto collection = New<Clients::CollectionClient>("c");
    auto outdated = *SampleItem(ItemType::Level, "x").As<Core::LevelItem>();
    outdated.source = confused.Address();
    EXPECT_NE(ErrorOf([&] { Await(UpdateItem(outdated, collection, {})); }), "");
    EXPECT_EQ(source(), other.Address());
}

TEST_F(TransformersTest, AReplayKeepsTheLevelThatWasPlayedAndGetsOnlyWhatItLacks) {
    auto recorded = content.MakeItem("replays", "r");
    recorded["level"]["preview"] = content.AddResource("r-level/preview");
    content.AddItem("replays", recorded);
    content.AddItem("levels", recorded["level"]);
    content.ForgetHashes();
    Testing::ContentServer levels(content);
    auto collection = New<Clients::CollectionClient>("c");
    auto kept = [&] { return *collection->store.GetData().replays[0]->item.As<Core::ReplayItem>(); };
    Await(SaveItem(SampleItem(ItemType::Replay, "r"), ClientOf(levels), collection->store, {}));
    auto replay = kept();
    replay.source = nullptr;  // as that of a play on this device
    collection->store.Save(replay, nullptr);
    TakeRequests(levels);
    Await(UpdateItem(replay, collection, {}));
    EXPECT_TRUE(TakeRequests(levels).empty()) << "it would not fit a newer level";
    EXPECT_EQ(kept(), replay);

    auto newer = content.documents["vantrel/levels/r-level"];
    newer["item"]["data"] = newer["item"]["cover"];
    newer["item"]["title"] = "Newer";
    levels.Serve("/vantrel/levels/r-level", {200, newer.dump()});
    auto lacking = replay;
    auto level = *replay.level;
    level.bgm = Core::Vrl();
    level.preview = nullptr;
    lacking.level = level;
    collection->store.Save(lacking, nullptr);
    Await(UpdateItem(lacking, collection, {}));
    EXPECT_EQ(kept(), replay);
    EXPECT_EQ(kept().level->data->hash, replay.level->data->hash);
    level.data = Core::Vrl();
    lacking.level = level;
    collection->store.Save(lacking, nullptr);
    Await(UpdateItem(lacking, collection, {}));
    EXPECT_EQ(kept().level->title, "Newer") << "which fits the newer chart";
}

TEST_F(TransformersTest, AnUpdateAsksEachItemsOwnServer) {
    content.AddItem("engines", content.MakeItem("engines", "l-engine"));
    content.ForgetHashes();
    Testing::ContentServer engines(content);
    content.ForEach([&](Testing::Json& object) {
        if (object.contains("playData")) object["source"] = engines.Address();
        if (object.contains("texture")) object["source"] = engines.Address() + "/";
    });
    engines.Serve("/vantrel/engines/l-engine", {200, content.documents["vantrel/engines/l-engine"].dump()});
    Testing::ContentServer levels(content, 0, true);
    auto known = *level.As<Core::LevelItem>();
    known.source = levels.Address();
    auto collection = New<Clients::CollectionClient>("c");
    collection->store.Save(known, nullptr);
    auto newer = known;
    newer.name = "newer";
    collection->store.Save(newer, nullptr);
    Await(UpdateItem(known, collection, {}));
    EXPECT_EQ(collection->store.GetData().levels[1]->item->Name(), "l") << "it keeps its place";
    EXPECT_EQ(TakeRequests(levels),
        (std::vector<std::string>{"GET /vantrel/levels/l", "l/cover", "l/bgm", "l/preview", "l/data"}));
    auto asked = TakeRequests(engines);
    ASSERT_EQ(asked.size(), 20u);
    EXPECT_EQ(asked[0], "GET /vantrel/engines/l-engine");
    EXPECT_EQ(asked[1], "l-engine-skin/thumbnail") << "known from the engine's details";
}
