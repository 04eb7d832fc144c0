#include "Transformers/Packages.h"

#include "Clients/Kvx/KvxClient.h"
#include "Reactivity/ReactivityUtils.h"
#include "Resources/Repository.h"
#include "AppData/Collections.h"
#include "Collecting.h"
#include "Transformers/CollectionTransformers.h"
#include "Web/PopupsOfWork.h"
#include "support/Errors.h"
#include "support/FullDisk.h"

using namespace Vantrel;
using namespace Vantrel::Transformers;
using namespace std::string_literals;
using Core::ItemType, Clients::CollectionClient, Clients::KvxClient;

namespace {

class PackagesTest : public Collecting {
protected:
    std::string package = hosts.folder / "package.kvx";

    // An item of each kind, and some levels, one with a name that paths must escape.
    static Testing::Content Items() {
        auto content = Testing::Content::Sample();
        for (std::string name : {"x", "a b/c", "y"}) content.AddItem("levels", content.MakeItem("levels", name), "About " + name);
        return content;
    }
    void SaveAll(Testing::LocalServer& server, const char* id) {
        auto client = ClientOf(server);
        Storage::CollectionDataStore store(id);
        for (ItemType kind : Core::CollectionData::Kinds) {
            for (auto& item : Await(client->GetList(kind, {}, {}, {}))->items) Await(SaveItem(item, client, store, {}));
        }
        Await(store.Finish());
    }
    // Imports the package into a new data folder.
    String ImportAnew(const TestFolder&) {
        Start();
        auto imported = Await(ImportPackage(package, {}));
        EXPECT_EQ(imported.missingFiles, 0) << "what a server has is not missing";
        return imported.id;
    }
    // Answers all popups with Cancel, and returns the first line of each.
    std::vector<std::string> Run(const auto& start) {
        auto popups = New<ScriptedPopups>();
        auto work = New<Web::PopupsOfWork>(popups);
        EXPECT_THROW(Await(work->RunAll(start(Web::RequestConfig{.router = work}), "Failed to import.")), Error);
        std::vector<std::string> lines;
        for (auto& message : popups->messages) lines.push_back(Testing::Split(message.Value().ToStd(), '\n')[0]);
        return lines;
    }
    std::vector<std::string> Import() {
        return Run([&](auto config) { return ImportPackage(package, config); });
    }
    // Writes a package with any entries, like one from somebody else.
    void Pack(const std::map<std::string, std::string>& entries) {
        if (Files::Exists(package)) Files::Delete(package);
        Files::ZipWriter writer(package);
        for (auto& [name, bytes] : entries) writer.Add(name, bytes);
        writer.Close();
    }
    static std::string ReadCollection(const String& id) {
        Await(Storage::CollectionDataStore(id).Finish());
        return Files::Read(Files::DataFolder::Path("Collections", id));
    }
};

}  // namespace

TEST_F(PackagesTest, AnEmptyCollectionGivesAllDocumentsButNoItems) {
    Await(ExportPackage(New<CollectionClient>("c", "C1"), KvxTransformMode::Standard, package, {}));
    Files::ZipReader archive(package);
    std::vector<std::string> names{"vantrel/package", "vantrel/info"};
    for (ItemType kind : Core::CollectionData::Kinds) {
        std::string path = "vantrel/" + Core::ItemTypeUtils::GetUrl(kind).ToStd();
        names.push_back(path + "/info");
        names.push_back(path + "/list");
    }
    EXPECT_EQ(archive.Names(), names);
    EXPECT_EQ(archive.Read("vantrel/package"), R"({"shouldUpdate":true})");
    EXPECT_EQ(archive.Read("vantrel/posts/info"), R"({"sections":[{"itemType":"post","title":"#NEWEST","items":[]}]})");
    EXPECT_EQ(archive.Read("vantrel/posts/list"), R"({"pageCount":1,"items":[]})");
    auto info = Testing::Json::parse(archive.Read("vantrel/info"));
    EXPECT_EQ(info["title"], "C1");
    EXPECT_EQ(info["buttons"].size(), 9u);
    EXPECT_EQ(info["buttons"][3], (Testing::Json{{"type", "replay"}, {"badgeCount", 0}}));
    EXPECT_THROW(Await(ExportPackage(New<CollectionClient>("c"), KvxTransformMode::Full, package, {})), Error);
}

TEST_F(PackagesTest, AFullPackageBringsTheCollectionBackWithoutANetwork) {
    {
        Testing::ContentServer server(Items());
        SaveAll(server, "c");
    }
    std::string saved = ReadCollection("c");
    String banner = Await(AppData::Repository::Save(std::string("banner")));
    Await(ExportPackage(New<CollectionClient>("c", "Mine", "Words", banner), KvxTransformMode::Full, package, {}));

    TestFolder other;
    String id = ImportAnew(other);
    EXPECT_EQ(ReadCollection(id), saved);
    for (auto& file : Files::List(other / "Repository")) {
        EXPECT_EQ(AppData::Repository::GetHash(Files::Read(other / "Repository/" + file.name)), file.name.c_str());
    }
    for (ItemType kind : Core::CollectionData::Kinds) {
        for (auto& entry : Storage::CollectionDataStore(id).GetData().GetItems(kind)) {
            for (auto& hash : entry->item->GetHashes()) EXPECT_TRUE(hash.IsNull() || AppData::Repository::Has(hash));
        }
    }
    auto collection = AppData::Collections::Value().Get()[0];
    EXPECT_EQ(*collection, (AppData::Collection{id, "Mine", "Words", banner}));
    EXPECT_TRUE(AppData::Repository::Has(banner));
}

TEST_F(PackagesTest, AStandardPackageLeavesFilesToTheirServer) {
    Testing::ContentServer server(Items());
    SaveAll(server, "c");
    std::string saved = ReadCollection("c");
    Await(ExportPackage(New<CollectionClient>("c"), KvxTransformMode::Standard, package, {}));
    for (auto& name : Files::ZipReader(package).Names()) EXPECT_FALSE(name.contains("repository")) << name;

    TestFolder other;
    server.TakeLines();
    String id = ImportAnew(other);
    EXPECT_TRUE(server.TakeLines().empty());
    auto collection = New<CollectionClient>(id);
    EXPECT_TRUE(collection->store.GetData().shouldUpdate);
    collection->store.SetShouldUpdate(false);
    for (ItemType kind : Core::CollectionData::Kinds) {
        for (auto& entry : collection->store.GetData().GetItems(kind)) Await(UpdateItem(entry->item, collection, {}));
    }
    EXPECT_EQ(ReadCollection(id), saved);
}

TEST_F(PackagesTest, ARecordedPlayStaysWithTheLevelThatWasPlayed) {
    auto content = Items();
    content.AddItem("levels", content.MakeItem("levels", "test-replay-level"));
    Testing::Json chosen{{"useDefault", false}, {"item", content.MakeItem("skins", "chosen")}};
    content.ForEach([&](Testing::Json& object) {
        if (object.contains("useSkin")) object["useSkin"] = chosen;
    });
    Testing::ContentServer server(content);
    SaveAll(server, "c");
    Storage::CollectionDataStore store("c");
    auto replay = *store.GetData().replays[0]->item.As<Core::ReplayItem>();
    replay.source = nullptr;
    store.Save(replay, nullptr);
    Files::Delete(AppData::Repository::GetPath(replay.level->engine->thumbnail->hash).ToStd());
    int missing = Await(ExportPackage(New<CollectionClient>("c"), KvxTransformMode::Standard, package, {}));
    EXPECT_EQ(missing, 0) << "what is not here is left to the server";
    EXPECT_FALSE(Files::ZipReader(package).Has("vantrel/repository/" + replay.level->bgm->hash.ToStd())) << "it is large";

    auto newer = content.documents["vantrel/levels/test-replay-level"];
    newer["item"]["data"] = newer["item"]["engine"]["watchData"] = newer["item"]["cover"];
    newer["item"]["engine"]["skin"]["name"] = newer["item"]["useSkin"]["item"]["name"] = "another name, the same files";
    server.Serve("/vantrel/levels/test-replay-level", {200, newer.dump()});
    TestFolder other;
    auto collection = New<CollectionClient>(ImportAnew(other));
    auto imported = [&] { return collection->store.GetData().replays[0]->item; };
    Await(UpdateItem(imported(), collection, {}));
    EXPECT_EQ(Json::Serialize(imported()), Json::Serialize(replay));

    auto level = *replay.level;
    level.source = nullptr;  // a server may name itself only for its engines
    replay.level = level;
    collection->store.Save(replay, nullptr);
    Files::Delete(package);
    Await(ExportPackage(collection, KvxTransformMode::Standard, package, {}));
    TestFolder third;
    ImportAnew(third);
    EXPECT_TRUE(AppData::Repository::Has(level.engine->watchData->hash));
}

TEST_F(PackagesTest, ServersAndPackagesGiveTheSameAnswers) {
    {
        Testing::ContentServer server(Items());
        SaveAll(server, "c");
    }
    Await(ExportPackage(New<CollectionClient>("c"), KvxTransformMode::Full, package, {}));
    Testing::ContentServer server(Testing::Content::FromPackage(package), 0, true);
    auto remote = ClientOf(server);
    Handle<Clients::ServerClient> local = Await(KvxClient::Open("package.kvx", package));
    for (ItemType kind : Core::CollectionData::Kinds) {
        auto list = Await(local->GetList(kind, {}, {}, {}));
        EXPECT_EQ(Json::Serialize(list), Json::Serialize(Await(remote->GetList(kind, {}, {}, {}))));
        EXPECT_EQ(Json::Serialize(Await(local->GetInfo(kind, nullptr, {}))),
            Json::Serialize(Await(remote->GetInfo(kind, nullptr, {}))));
        for (auto& item : list->items) {
            auto details = Await(local->GetDetails(item, {}));
            EXPECT_EQ(Json::Serialize(details), Json::Serialize(Await(remote->GetDetails(item, {}))));
            for (auto* resource : Clients::Resources::Of(kind)) {
                EXPECT_EQ(Await(local->GetVrl(*resource, item, {})), Await(remote->GetVrl(*resource, item, {})));
            }
        }
    }
}

TEST_F(PackagesTest, AStandardPackageHoldsOnlyWhatNoServerHas) {
    Testing::Content content;
    auto level = content.MakeItem("levels", "l");
    level["engine"]["source"] = "http://127.0.0.1:1";
    content.AddItem("levels", level);
    Testing::ContentServer server(content, 0, true);
    SaveAll(server, "c");
    Files::Delete(AppData::Repository::GetPath(Testing::HashOf("l/bgm")).ToStd());
    std::string lost(40, 'a');
    Await(ExportPackage(New<CollectionClient>("c", "C", nullptr, lost), KvxTransformMode::Standard, package, {}));

    Files::ZipReader archive(package);
    EXPECT_EQ(archive.Names()[0], "vantrel/repository/" + Testing::HashOf("l/cover"));
    EXPECT_EQ(archive.Names()[1], "vantrel/repository/" + Testing::HashOf("l/data"));
    EXPECT_EQ(archive.Names()[2], "vantrel/package");
    EXPECT_EQ(archive.Read(archive.Names()[0]), "l/cover");
    auto packed = Testing::Json::parse(archive.Read("vantrel/levels/l"))["item"];
    EXPECT_EQ(packed["cover"], level["cover"]);
    EXPECT_EQ(packed["bgm"], Testing::Json::object()) << "lost, like the banner";
    EXPECT_EQ(packed["engine"]["skin"]["data"], Testing::Json::object());
    Await(ExportPackage(New<CollectionClient>("c"), KvxTransformMode::SourceOnly, hosts.folder / "other.kvx", {}));
    EXPECT_EQ(Files::ZipReader(hosts.folder / "other.kvx").Names().size(), 20u);
}

TEST_F(PackagesTest, TheProgramMayEndDuringAnExport) {
    String banner = Await(AppData::Repository::Save(std::string(8'000'000, 'b')));
    auto collection = New<CollectionClient>("c", "C", nullptr, banner);
    EXPECT_FALSE(ExportPackage(collection, KvxTransformMode::Full, package, {}).IsDone());
    Frame::CancelAll();
    Workers::Stop();
}

TEST_F(PackagesTest, WhatStrangersPackHarmsNoCollection) {
    auto popups = New<ScriptedPopups>();
    auto import = [&] { return Await(ImportPackage(package, {.router = popups})); };
    Files::Write(package, "no archive");
    EXPECT_THROW(import(), Error);
    Pack({{"vantrel/info", "{}"}});
    EXPECT_THROW(import(), Error);
    ASSERT_EQ(popups->messages.size(), 2u);
    EXPECT_TRUE(popups->messages[0].Value().View().starts_with("Failed to load package \"package.kvx\"."));
    EXPECT_TRUE(popups->messages[1].Value().View().starts_with("Failed to load package information of \"package.kvx\"."));
    EXPECT_TRUE(AppData::Collections::Value().Get().IsEmpty());

    // Levels with a source are imported as they are, but without the unchecked item beside "useDefault".
    Testing::Content content;
    auto level = content.MakeItem("levels", "l");
    level["source"] = "http://127.0.0.1:1";
    level["useSkin"]["item"] = content.MakeItem("skins", "s");
    level["useSkin"]["item"]["title"] = nullptr;
    content.AddItem("skins", content.MakeItem("skins", "s"));
    content.AddItem("levels", level);
    content.AddItem("levels", content.MakeItem("levels", "without details"));
    content.documents.erase("vantrel/levels/without%20details");
    auto entries = content.Entries();
    entries["vantrel/package"] = R"({"shouldUpdate":true})";
    entries["vantrel/posts/list"] = "{";
    entries["vantrel/skins/list"] += std::string(64 << 20, ' ');
    Pack(entries);
    std::string file = ReadCollection(import().id);
    auto data = Validator::Validate(Json::Deserialize<Core::CollectionData>(file));
    EXPECT_TRUE(data->skins.IsEmpty()) << "a small package is not to fill the memory";
    ASSERT_EQ(data->levels.Size(), 1);
    EXPECT_EQ(Json::Serialize(data->levels[0]->item.As<Core::LevelItem>()->useSkin), R"({"useDefault":true})");
    EXPECT_EQ(AppData::Collections::Value().Get()[0]->name, "package.kvx");
}

TEST_F(PackagesTest, AnItemWithoutAllOfItsFilesIsLeftOut) {
    Testing::Content content;
    for (const char* name : {"a", "b", "c"}) content.AddItem("skins", content.MakeItem("skins", name));
    auto entries = content.Entries();
    entries["vantrel/package"] = "{}";
    ASSERT_EQ(entries.erase("vantrel/repository/" + Testing::HashOf("b/texture")), 1u);
    Pack(entries);
    auto imported = Await(ImportPackage(package, {}));
    EXPECT_EQ(imported.leftOut, 1);
    auto skins = Storage::CollectionDataStore(imported.id).GetData().skins;
    ASSERT_EQ(skins.Size(), 2);
    EXPECT_EQ(skins[1]->item->Name(), "c");

    // An import also fails if the list of collections cannot be saved: the new one would be lost after the next start.
    Files::Delete(hosts.folder / "AppData/Collections");
    Files::CreateFolder(hosts.folder / "AppData/Collections");
    EXPECT_THROW(Await(ImportPackage(package, {})), Error);
}

TEST_F(PackagesTest, WhoCancelsTheQuestionForOneFileIsNotAskedForTheOthers) {
    Testing::Content content;
    for (const char* name : {"a", "b", "c"}) content.AddItem("skins", content.MakeItem("skins", name));
    auto entries = content.Entries();
    std::erase_if(entries, [](auto& entry) { return entry.first.contains("repository"); });
    entries["vantrel/package"] = "{}";
    Pack(entries);
    EXPECT_EQ(Import(), (std::vector<std::string>{"Failed to load skin thumbnail of \"Title of c\".", "Failed to import."}));
    EXPECT_TRUE(AppData::Collections::Value().Get().IsEmpty()) << "nothing of it could be kept";
}

TEST_F(PackagesTest, AFullDiskEndsTheWorkAndIsToBlameForIt) {
    Testing::Content content;
    for (const char* name : {"a", "b", "c"}) content.AddItem("skins", content.MakeItem("skins", name));
    auto entries = content.Entries();
    entries["vantrel/package"] = "{}";
    Pack(entries);
    const std::vector<std::string> once{"The disk is full, or cannot be written to."};
    {
        FullDisk full;
        EXPECT_EQ(Import(), once);
    }
    auto collection = New<CollectionClient>(Await(ImportPackage(package, {})).id);
    Files::Delete(package);
    FullDisk full;
    EXPECT_EQ(Run([&](auto config) { return ExportPackage(collection, KvxTransformMode::Full, package, config); }), once);
}

TEST_F(PackagesTest, ASmallPackageFillsNoDisk) {
    // The entries state a far larger length than they have.
    std::string small(123'457, ' '), trueLength = "\x41\xe2\x01\x00"s, falseLength = "\x00\xca\x9a\x3b"s;
    Pack({{"a", small}, {"b", small}});
    std::string bytes = Files::Read(package);
    for (size_t at = 0; (at = bytes.find(trueLength, at)) != bytes.npos;) bytes.replace(at, falseLength.size(), falseLength);
    Files::Write(package, bytes);
    Handle<Clients::ServerClient> client = Await(KvxClient::Open("package.kvx", package));
    auto unpack = [&](const char* url) { return ErrorOf([&] { Await(client->GetVrl(Core::Vrl{.url = url}, {}, {})); }); };
    EXPECT_EQ(unpack("/a"), "Cannot read a from the archive");
    EXPECT_TRUE(unpack("/b").starts_with("Too many times a package's own size")) << unpack("/b");
}

TEST_F(PackagesTest, AnImportThatIsLeftKeepsWhatItHas) {
    Testing::Content content;
    for (char name = 'a'; name <= 'f'; ++name) content.AddItem("skins", content.MakeItem("skins", {name}));
    auto entries = content.Entries();
    entries["vantrel/package"] = "{}";
    Pack(entries);
    {
        Within app(&Lifetime::App());
        CancellationSource leaving;
        Watch(AppData::Collections::Value(), [leaving] { leaving.Cancel(); });
        auto import = ImportPackage(package, {.token = leaving.Token()});
        RunFramesUntil([&] { return import.IsDone(); });
        EXPECT_EQ(AppData::Collections::Value().Get().Size(), 0) << "one without any item is nothing to keep";
    }

    CancellationSource leaving;
    auto import = ImportPackage(package, {.token = leaving.Token()});
    RunFramesUntil([] { return !AppData::Collections::Value().Get().IsEmpty(); });
    Storage::CollectionDataStore store(AppData::Collections::Value().Get()[0]->id);
    RunFramesUntil([&] { return store.GetData().skins.Size() == 2; });
    leaving.Cancel();
    RunFramesUntil([&] { return import.IsDone(); });
    EXPECT_TRUE(import.IsCancelled());
    Files::FinishWrites();
    EXPECT_EQ(Files::Read(hosts.folder / "Collections/" + AppData::Collections::Value().Get()[0]->id.ToStd()),
        Json::Serialize(store.GetData()));
}

TEST(PackageNames, AreFitForEveryFileSystem) {
    std::string sun = "\xe2\x98\x80", suns;
    for (int i = 0; i < 100; ++i) suns += sun;
    std::pair<std::string, std::string> cases[] = {
        {"My Songs: Vol.2", "My-Songs-Vol-2.kvx"},
        {"...", "-.kvx"},
        {"a - b", "a---b.kvx"},
        {suns, suns.substr(0, 249) + ".kvx"},
    };
    for (auto& [title, name] : cases) EXPECT_EQ(GetPackageName(title), name);
}
