#include <cstdlib>
#include <fstream>

#include "AppData/AppDataSystem.h"
#include "Benchmark.h"
#include "Clients/CustomServerClient.h"
#include "Resources/Repository.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ContentSystem.h"
#include "Transformers/CollectionTransformers.h"
#include "Transformers/Packages.h"
#include "support/ContentServer.h"
#include "support/MakersHosts.h"
#include "support/SampleItems.h"

namespace Vantrel::Benchmarks {
namespace {

using Core::ItemType, Clients::CollectionClient;

void Start() {
    AppData::AppDataSystem::Initialize();
    Content::ContentSystem::Initialize();
    Settings::SettingsSystem::Initialize();
}

// A new data folder each time, since emptying one would take longer than the rest.
void StartIn(const std::string& folder) {
    Files::CreateFolder(folder);
    Files::DataFolder::Set(folder);
    Start();
}

void RunCommand(const std::string& command) {
    if (std::system(command.c_str()) != 0) throw Error("Failed: " + command);
}

// A level with its engine, from a server on this machine; the peer fetches the same files one after another.
const Benchmark saving("collections/save", [](Race& race) {
    MakersHosts hosts;
    Testing::Content content;
    content.AddItem("levels", content.MakeItem("levels", "l"));
    content.ForgetHashes();
    Testing::ContentServer server(content);
    std::string list = hosts.folder / "list";
    std::ofstream file(list);
    for (auto& [hash, bytes] : content.resources) {
        file << "url = " << server.Address() << "/vantrel/repository/" << hash << "\noutput = " << hash << "\n";
    }
    file.close();
    auto level = SampleItem(ItemType::Level, "l");
    int runs = 0;
    auto ours = [&] {
        StartIn(hosts.folder / std::to_string(++runs));
        auto client = New<Clients::CustomServerClient>(nullptr, server.Address());
        Await(Transformers::SaveItem(level, client, Storage::CollectionDataStore("c"), {}));
    };
    race.Run(ours, {{"curl", [&] {
        std::string folder = hosts.folder / std::to_string(++runs);
        Files::CreateFolder(folder);
        RunCommand("cd " + folder + " && curl --silent --config " + list);
    }}});
});

// A collection of ten thousand levels.
std::vector<Shared<Core::CollectionItem>> FillCollection(const char* id) {
    auto level = *SampleItem(ItemType::Level, "level").As<Core::LevelItem>();
    std::vector<Shared<Core::CollectionItem>> levels;
    for (int i = 0; i < 10'000; ++i) {
        level.name = "level-" + std::to_string(i);
        level.title = "The Title of Level Number " + std::to_string(i);
        level.author = "Author " + std::to_string(i % 1000);
        level.rating = static_cast<float>(i % 300) / 10;
        levels.push_back(Core::CollectionItem{level, "A few words about the level"});
    }
    auto data = Core::CollectionData::Empty();
    data.levels = levels;
    Files::Write(Files::DataFolder::Path("Collections", id), Json::Serialize(data));
    return levels;
}

// Saves each item anew, as an import does.
const Benchmark savingMany("collections/save-many", [](Race& race) {
    MakersHosts hosts;
    Start();
    auto levels = FillCollection("c");
    race.Run([&] {
        Storage::CollectionDataStore store("c");
        auto batch = store.Batch();
        for (auto& level : levels) store.Save(level->item, nullptr);
        Keep(store.GetData());
    }, {{"limit", 0.1}});
});

// Searches for a word, which must not take longer than a frame.
const Benchmark searching("collections/search", [](Race& race) {
    MakersHosts hosts;
    Start();
    FillCollection("c");
    auto client = New<CollectionClient>("c");
    int run = 0;
    race.Run([&] {
        String words = Join("number ", ToText(++run % 1000));  // other ones each time, since the latest result is kept
        Keep(Await(client->GetList(ItemType::Level, {{"keywords", words}}, {}, {})));
    }, {{"limit", 0.016}});
});

// Skins with random bytes as files, which cannot be compressed, like music and pictures.
const Benchmark packages("collections/packages", [](Race& race) {
    MakersHosts hosts;
    std::string full = hosts.folder / "full", package = hosts.folder / "package.kvx";
    StartIn(full);
    uint32_t state = 1;
    Storage::CollectionDataStore store("c");
    for (int i = 0; i < 20; ++i) {
        auto skin = *SampleItem(ItemType::Skin, std::to_string(i)).As<Core::SkinItem>();
        for (auto* file : {&skin.thumbnail, &skin.data, &skin.texture}) {
            std::string bytes(1'000'000, 0);
            for (char& byte : bytes) byte = static_cast<char>((state = state * 1664525 + 1013904223) >> 24);
            *file = Core::Vrl{.hash = Await(AppData::Repository::Save(bytes, Files::Flush::Later))};
        }
        store.Save(skin, nullptr);
    }
    Await(store.Finish());
    int runs = 0;
    auto exportAnew = [&] {
        Files::Delete(package);
        Await(Transformers::ExportPackage(New<CollectionClient>("c"), Transformers::KvxTransformMode::Full, package, {}));
    };
    race.Run(exportAnew, {{"zip", [&] {
        RunCommand("cd " + full + " && zip --quiet --recurse-paths ../" + std::to_string(++runs) + ".zip Repository");
    }}});
    // Both wait for the disk.
    race.Run([&] {
        StartIn(hosts.folder / std::to_string(++runs));
        Await(Transformers::ImportPackage(package, {}));
    }, {{"unzip", [&] {
        std::string folder = hosts.folder / std::to_string(++runs);
        RunCommand("unzip -q " + package + " -d " + folder + " && sync --file-system " + folder);
    }}});
});

}  // namespace
}  // namespace Vantrel::Benchmarks
