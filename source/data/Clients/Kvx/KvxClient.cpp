#include "Clients/Kvx/KvxClient.h"

#include "Clients/Kvx/KvxWriter.h"
#include "Extensions/StreamExtensions.h"
#include "Internationalization/ForSource.h"
#include "Resources/Repository.h"
#include "base/Format.h"
#include "base/FrameBudget.h"
#include "base/Limits.h"

namespace Vantrel::Clients {

using namespace Core::Server;
using Core::ItemType, Core::Vrl, Core::Package::PackageInfo;
using Archive = std::shared_ptr<const Files::ZipReader>;

namespace {

// Reads small documents on the main thread, as far as the frame has time: there may be thousands. Large ones go to a worker.
template <class T> Task<Shared<T>> Read(Archive archive, std::string name, CancellationToken token, auto... kind) {
    auto read = [=] {
        return Validator::Validate(Json::Deserialize<T>(archive->Read(name, Limits::DocumentBytes.most), kind...));
    };
    constexpr int64_t Large = 100'000;
    if (archive->Open(name)->Length() > Large) co_return co_await RunOnWorker(read);
    Shared<T> document = read();
    co_await Frame::KeepBudget(token);
    co_return document;
}

I18n::TaskI18n PickTexts(ItemType kind, auto pick) { return I18n::ForSource(I18n::Source::Kvx, kind, pick); }

}  // namespace

Task<Handle<KvxClient>> KvxClient::Open(String title, std::string path) {
    auto archive = co_await RunOnWorker([path]() -> Archive { return std::make_shared<Files::ZipReader>(path); });
    co_return New<KvxClient>(title, archive, Files::GetStamp(path).size);
}

template <class T>
Task<Shared<T>> KvxClient::Get(String url, const I18n::TaskI18n& task, String title, Config config, auto... kind) {
    config.progress = {};
    auto read = [=, archive = archive_] { return Read<T>(archive, KvxWriter::EntryNameOf(url), config.token, kind...); };
    return Web::WebUtils::RunTask<Shared<T>>(TextsOf(task, title), config, read);
}

Task<Shared<PackageInfo>> KvxClient::GetPackageInfo(Config config) {
    return Get<PackageInfo>(PackageInfo::GetUrl(), I18n::Clients.Kvx.PackageInfo, Title(), config);
}
Task<Shared<ServerInfo>> KvxClient::GetServerInfo(Config config) {
    return Get<ServerInfo>(ServerInfo::GetUrl(), I18n::Clients.Kvx.Server.Info, Title(), config);
}
Task<Shared<ServerItemInfo>> KvxClient::GetInfo(ItemType kind, String, Config config) {
    auto task = PickTexts(kind, [](auto& texts) { return texts.Info; });
    return Get<ServerItemInfo>(ServerItemInfo::GetUrl(kind), task, Title(), config, kind);
}
Task<Shared<ServerItemList>> KvxClient::GetList(ItemType kind, Queries, Page page, Config config) {
    auto task = PickTexts(kind, [](auto& texts) { return texts.List; });
    return Get<ServerItemList>(ServerItemList::GetUrl(kind), task, ToText(page.number + int64_t(1)), config, kind);
}
Task<Shared<ServerItemDetails>> KvxClient::GetDetails(ItemTarget item, Config config) {
    auto task = PickTexts(item.kind, [](auto& texts) { return texts.Details; });
    return Get<ServerItemDetails>(ServerItemDetails::GetUrl(item.kind, item.name), task, item.title, config, item.kind);
}

int KvxClient::CountItems(ItemType kind) const {
    std::string folder = KvxWriter::EntryNameOf(ServerItemDetails::GetUrl(kind, ""));
    int all = std::ranges::count_if(archive_->Names(), [&](auto& name) { return name.starts_with(folder); });
    return all - archive_->Has(folder + "info") - archive_->Has(folder + "list");
}

// A copied file gets the hash of its bytes, whatever hash the package claims.
Task<Shared<Vrl>> KvxClient::GetVrl(Shared<Vrl> vrl, Ref<float> progress, CancellationToken token) {
    namespace Repository = AppData::Repository;
    if (Repository::Has(vrl->hash)) co_return Vrl{.hash = vrl->hash};
    if (!vrl->url.ViewOrEmpty().starts_with('/')) {
        throw Error(Join("Invalid url: vrl.Hash=", vrl->hash, " vrl.Url=", vrl->url).ToStd());
    }
    auto known = copiedHashes_.find(vrl->url);
    if (known != copiedHashes_.end()) co_return Vrl{.hash = known->second};
    std::shared_ptr<Files::Source> entry = archive_->Open(KvxWriter::EntryNameOf(vrl->url));
    CheckGrowth(entry->Length());
    auto resource = std::make_shared<Repository::NewResource>(Files::Flush::Later);
    co_await Extensions::CopyAllTo(entry, resource, progress, token);
    copiedHashes_[vrl->url] = resource->Hash();
    co_return Vrl{.hash = resource->Hash()};
}

// Refuses packages whose files are much larger than the package itself. Most files of items are compressed already, so an
// honest package is hardly smaller than its content.
void KvxClient::CheckGrowth(int64_t bytes) {
    Limits::EntryBytes.Check(bytes);
    constexpr int64_t Small = 64 << 20;
    Limits::PackageGrowth.Check((unpackedBytes_ + bytes) / std::max(packageBytes_, Small));
    unpackedBytes_ += bytes;
}

}  // namespace Vantrel::Clients
