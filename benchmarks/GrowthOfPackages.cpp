#include "AppData/AppDataSystem.h"
#include "Benchmark.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ContentSystem.h"
#include "Transformers/Packages.h"
#include "support/Content.h"
#include "support/MakersHosts.h"

namespace Vantrel::Benchmarks {
namespace {

// Skins whose files are all the same entry of the package. The more skins there are, the longer the entry is.
std::string Pack(const std::string& path, int count) {
    Testing::Content content;
    for (int i = 0; i < count; ++i) content.AddItem("skins", content.MakeItem("skins", std::to_string(i)));
    content.ForEach([](Testing::Json& object) {
        if (object.contains("url")) object = {{"url", "/one"}};
    });
    auto entries = content.Entries();
    entries["vantrel/package"] = "{}";
    entries["vantrel/info"] = R"({"title":"One","buttons":[],"configuration":{"options":[]}})";
    for (Core::ItemType kind : Core::CollectionData::Kinds) {  // each missing list would be logged at length
        std::string list = Core::Server::ServerItemList::GetUrl(kind).ToStd().substr(1);
        entries.try_emplace(list, R"({"pageCount":1,"items":[]})");
    }
    entries["one"] = std::string(count * 100'000, ' ');
    Files::ZipWriter writer(path);
    for (auto& [name, bytes] : entries) writer.Add(name, bytes);
    writer.Close();
    return path;
}

const Benchmark entry("growth/items-of-one-entry", [](Race& race) {
    MakersHosts hosts;
    AppData::AppDataSystem::Initialize();
    Content::ContentSystem::Initialize();
    Settings::SettingsSystem::Initialize();
    race.Grow(10, [&](int size) {
        std::string package = Pack(hosts.folder / std::to_string(size), size);
        return [package] { Keep(Await(Transformers::ImportPackage(package, {})).kept); };
    });
});

}  // namespace
}  // namespace Vantrel::Benchmarks
