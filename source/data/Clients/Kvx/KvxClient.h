// A package file as a source of items, written by KvxWriter or by another program. Packages are only imported: an item's
// file is copied into the repository and used from there, so this client returns references to files, but never their
// content.
#pragma once
#include "Clients/ServerClient.h"
#include "Core/Package/PackageInfo.h"

namespace Vantrel::Clients {

class KvxClient final : public ServerClient {
public:
    // Fails if the file is not an archive. `title`, such as the file's name, is for messages.
    static Task<Handle<KvxClient>> Open(String title, std::string path);
    KvxClient(String title, std::shared_ptr<const Files::ZipReader> archive, int64_t size)
        : ServerClient(std::move(title), "KVX"), archive_(std::move(archive)), packageBytes_(size) {}

    Shared<Core::VL> GetVL() const override { return nullptr; }

    Task<Shared<Core::Package::PackageInfo>> GetPackageInfo(Config config);
    Task<Shared<Core::Server::ServerInfo>> GetServerInfo(Config config) override;
    Task<Shared<Core::Server::ServerItemInfo>> GetInfo(Core::ItemType kind, String type, Config config) override;
    // A package has one list for each kind, whatever page is asked for.
    Task<Shared<Core::Server::ServerItemList>> GetList(
        Core::ItemType kind, Queries queries, Page page, Config config) override;
    Task<Shared<Core::Server::ServerItemDetails>> GetDetails(ItemTarget item, Config config) override;

    // The number of items that the package has details of, whether or not its list names them.
    int CountItems(Core::ItemType kind) const;

    using ServerClient::GetVrl;
    Task<Shared<Core::Vrl>> GetVrl(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token) override;

private:
    template <class T> Task<Shared<T>> Get(String url, const I18n::TaskI18n& task, String title, Config config, auto... kind);

    void CheckGrowth(int64_t bytes);

    std::shared_ptr<const Files::ZipReader> archive_;
    int64_t packageBytes_, unpackedBytes_ = 0;
    std::unordered_map<String, String> copiedHashes_;  // of copied entries, by address; several items may refer to one
};

}  // namespace Vantrel::Clients
