#include <arpa/inet.h>
#include <sys/sendfile.h>
#include <sys/socket.h>

#include <cstdlib>
#include <fstream>

#include "AppData/AppDataSystem.h"
#include "AppData/Collections.h"
#include "Benchmark.h"
#include "Resources/Cache.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "Theme/ContentSystem.h"
#include "crypto/Crypto.h"
#include "files/Files.h"
#include "support/MakersHosts.h"
#include "support/SampleItems.h"

namespace Vantrel::Benchmarks {
namespace {

// Two thousand small files from a server on this machine into a fresh folder, by eight connections each.
const Benchmark downloads("storage/downloads", [](Race& race) {
    constexpr int Count = 2000;
    MakersHosts hosts;
    AppData::Cache::Initialize();
    static_cast<Ref<bool>&>(Settings::Cache::AlwaysRevalidate) = Ref(false);
    hosts.server.SetHandler([](const Testing::Request& request) {
        return Testing::Answer{200, request.path + std::string(3000, 'x'), {{"ETag", "1"}}};
    });
    std::string list = hosts.folder / "list";
    std::ofstream file(list);
    for (int i = 0; i < Count; ++i) {
        file << "url = " << hosts.server.Address() << "/" << i << "\noutput = curl/" << i << "\n";
    }
    file.close();
    int runs = 0;
    auto ours = [&] {
        // A new folder each time, since deleting the files would take longer than the rest.
        Files::DataFolder::Set(hosts.folder / std::to_string(++runs));
        AppData::Cache::Delete();
        std::vector<Task<String>> tasks;
        for (int i = 0; i < Count; ++i) {
            tasks.push_back(Clients::ResourceClient::GetHash(
                {nullptr, Join(hosts.server.Address(), "/", std::to_string(i))}, {}, {}));
        }
        for (auto& task : tasks) Await(task);
    };
    race.Run(ours, {{"curl", [&] {
        std::string folder = hosts.folder / std::to_string(++runs);
        Files::CreateFolder(folder + "/curl");
        std::string command =
            "cd " + folder + " && curl --silent --parallel --parallel-max 8 --config " + list + " 2>/dev/null";
        if (std::system(command.c_str()) != 0) throw Error("curl has failed");
    }}});
});

// Sends one file to everybody who connects, without any work of its own.
class FileServer {
public:
    explicit FileServer(const std::string& path) : file_(open(path.c_str(), O_RDONLY)), size_(std::filesystem::file_size(path)) {
        sockaddr_in place{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t length = sizeof place;
        auto* address = reinterpret_cast<sockaddr*>(&place);
        if (bind(listening_, address, length) != 0 || listen(listening_, 8) != 0) throw Error("Cannot listen");
        getsockname(listening_, address, &length);
        url_ = "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)) + "/file";
        thread_ = std::thread([this] { Run(); });
    }
    ~FileServer() {
        shutdown(listening_, SHUT_RDWR);
        thread_.join();
        close(listening_);
        close(file_);
    }
    const std::string& Url() const { return url_; }

private:
    void Run() const {
        for (int client; (client = accept(listening_, nullptr, nullptr)) >= 0; close(client)) {
            char request[4096];
            std::string head = "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(size_) + "\r\n\r\n";
            if (read(client, request, sizeof request) <= 0 || write(client, head.data(), head.size()) <= 0) continue;
            for (off_t place = 0; place < static_cast<off_t>(size_) && sendfile(client, file_, &place, size_) > 0;) {}
        }
    }

    int file_, listening_ = socket(AF_INET, SOCK_STREAM, 0);
    size_t size_;
    std::string url_;
    std::thread thread_;
};

// A file of 500 MB, which has to be hashed as well.
const Benchmark largeFile("storage/large-file", [](Race& race) {
    MakersHosts hosts;
    AppData::Cache::Initialize();
    static_cast<Ref<bool>&>(Settings::Cache::AlwaysRevalidate) = Ref(false);
    std::string file = hosts.folder / "file", copy = hosts.folder / "copy";
    Files::Write(file, std::string(500'000'000, 'x'));
    FileServer server(file);
    race.Run([&] {
        Files::DeleteFolder(hosts.folder / "Repository");
        Await(Clients::ResourceClient::GetHash({nullptr, server.Url()}, {}, {}));
    }, {{"curl+sha1sum", [&] {
        Files::Delete(copy);
        std::string command = "curl --silent --output " + copy + " " + server.Url() + " && sha1sum " + copy + " >/dev/null";
        if (std::system(command.c_str()) != 0) throw Error("curl has failed");
    }}});
});

// What the stores cost at a start, for somebody who has played a lot.
const Benchmark start("storage/start", [](Race& race) {
    MakersHosts hosts;
    AppData::AppDataSystem::Initialize();
    for (int i = 0; i < 5000; ++i) {
        AppData::Cache::Set(Join("https://example.org/vantrel/repository/", std::to_string(i)),
            Crypto::ToHex(Crypto::Sha1(std::to_string(i))), "\"0123456789abcdef\"", nullptr);
    }
    auto item = SampleItem(Core::ItemType::Level, "level");
    for (int c = 0; c < 4; ++c) {
        AppData::Collections::Add(AppData::Collection{.id = std::to_string(c), .name = "Collection"});
        std::vector<Shared<Core::CollectionItem>> levels(500, Core::CollectionItem{item});
        auto data = Core::CollectionData::Empty();
        data.levels = levels;
        Files::Write(Files::DataFolder::Path("Collections", std::to_string(c)), Json::Serialize(data));
    }
    Lifetime::EndApp();
    race.Run([&] {
        AppData::AppDataSystem::Initialize();
        for (auto& collection : AppData::Collections::Value().Get()) {
            Keep(Storage::CollectionDataStore(collection->id).GetData());
        }
        Lifetime::EndApp();
    }, {{"limit", 0.1}});
});

// Dragging a slider: sixty changes, each written at once. Each may hold up its frame for 2 ms.
const Benchmark slider("storage/slider", [](Race& race) {
    MakersHosts hosts;
    Content::ContentSystem::Initialize();
    Settings::SettingsSystem::Initialize();
    race.Run([] {
        for (int i = 0; i < 60; ++i) Settings::Audio::BgmVolume.Set(static_cast<float>(i) / 60);
    }, {{"limit", 60 * 0.002}});
});

}  // namespace
}  // namespace Vantrel::Benchmarks
