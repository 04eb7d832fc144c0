#include "Clients/ServerClient.h"

#include <bit>
#include <cstring>

#include "Internationalization/ForSource.h"
#include "Internationalization/TextKeys.h"

namespace Vantrel::Clients {

using Core::ItemType;

// ---- Which source this is ----

String ServerClient::Title() const { return baseTitle.IsBlank() ? fallbackTitle : baseTitle; }

I18n::Source ServerClient::GetTextSource() const {
    auto vl = GetVL();
    if (!vl) return I18n::Source::Kvx;
    return vl->type == Core::ServerType::CustomServer ? I18n::Source::CustomServer : I18n::Source::Collection;
}
bool ServerClient::IsCustomServer() const { return GetTextSource() == I18n::Source::CustomServer; }

Web::WebUtils::TaskTexts ServerClient::TextsOf(const I18n::TaskI18n& task, const String& title) {
    return {task.Loading, [=] { return task.Error(I18n::Text(title)); }};
}

// ---- Calls that a source does not support unless it overrides them ----

#define NOT_SUPPORTED(Result, Name, ...) \
    Task<Result> ServerClient::Name(__VA_ARGS__) { throw NotSupported(); }

using namespace Core::Server;
NOT_SUPPORTED(Shared<ServerInfo>, GetServerInfo, Config)
NOT_SUPPORTED(Shared<ServerItemInfo>, GetInfo, ItemType, String, Config)
NOT_SUPPORTED(Shared<ServerItemList>, GetList, ItemType, Queries, Page, Config)
NOT_SUPPORTED(Shared<ServerItemDetails>, GetDetails, ItemTarget, Config)

NOT_SUPPORTED(Shared<ServerCreateItem::Response>, Create, ItemType, Form, Config)
NOT_SUPPORTED(Shared<ServerUploadItem::Response>, Upload, ItemType, Form, WantedFiles, Config)
NOT_SUPPORTED(Shared<ServerSubmitItemAction::Response>, SubmitAction, ItemTarget, Form, Config)
NOT_SUPPORTED(Shared<ServerUploadItemAction::Response>, UploadAction, ItemTarget, Form, WantedFiles, Config)

NOT_SUPPORTED(Shared<ServerItemCommunityInfo>, GetCommunityInfo, ItemTarget, Config)
NOT_SUPPORTED(Shared<ServerItemCommunityCommentList>, GetCommunityCommentList, ItemTarget, Page, Config)
NOT_SUPPORTED(Shared<ServerSubmitItemCommunityAction::Response>, SubmitCommunityAction, ItemTarget, String, Form, Config)
NOT_SUPPORTED(Shared<ServerUploadItemCommunityAction::Response>, UploadCommunityAction, ItemTarget, String, Form,
    WantedFiles, Config)

NOT_SUPPORTED(Shared<ServerItemLeaderboardDetails>, GetLeaderboardDetails, ItemTarget, String, Config)
NOT_SUPPORTED(Shared<ServerItemLeaderboardRecordList>, GetLeaderboardRecordList, ItemTarget, String, Page, Config)
NOT_SUPPORTED(Shared<ServerItemLeaderboardRecordDetails>, GetLeaderboardRecordDetails, ItemTarget, String, String, Config)

NOT_SUPPORTED(Handle<Draw::Texture>, GetTexture2D, Shared<Core::Vrl>, Ref<float>, CancellationToken)
NOT_SUPPORTED(std::shared_ptr<const Files::ZipReader>, GetZip, Shared<Core::Vrl>, Ref<float>, CancellationToken)
NOT_SUPPORTED(Bytes, GetBinary, Shared<Core::Vrl>, Ref<float>, CancellationToken)
NOT_SUPPORTED(Shared<Core::Vrl>, GetVrl, Shared<Core::Vrl>, Ref<float>, CancellationToken)

// ---- Files of items ----

ServerClient::FileToFetch ServerClient::DescribeFile(const Resource& resource, const Core::IItem& item) const {
    bool isAbsent = resource.isOptional && Core::Vrl::IsNullOrEmpty(resource.In(item));
    return {isAbsent, TextsOf(resource.texts(GetTextSource()), item.Title())};
}
ServerClient::FileToFetch ServerClient::DescribeBanner(const Shared<Core::Vrl>& banner) const {
    auto texts = I18n::ForSource(GetTextSource(), [](auto& source) { return source.Server.Banner; });
    return {Core::Vrl::IsNullOrEmpty(banner), TextsOf(texts, Title())};
}

Task<Shared<Core::Vrl>> ServerClient::GetVrl(const Resource& resource, Shared<Core::IItem> item, Config config) {
    std::function fetch = [=, client = Handle(this), vrl = resource.In(*item)] {
        return client->GetVrl(vrl, config.progress, config.token);
    };
    return RunUnlessAbsent(DescribeFile(resource, *item), fetch, config);
}

Task<Handle<Draw::Texture>> ServerClient::GetThumbnail(Shared<Core::IItem> item, Config config) {
    if (auto replay = item.As<Core::ReplayItem>()) return GetThumbnail(replay->level, config);
    auto playlist = item.As<Core::PlaylistItem>();
    if (playlist && Core::Vrl::IsNullOrEmpty(playlist->thumbnail) && !playlist->levels.IsEmpty()) {
        return GetThumbnail(playlist->levels[0], config);
    }
    auto resources = Resources::Of(item->GetType());
    if (resources.empty()) return RunUnlessAbsent<Handle<Draw::Texture>>({.isAbsent = true}, nullptr, config);
    std::function fetch = [=, client = Handle(this), vrl = resources[0]->In(*item)] {
        return client->Fetch<Picture>(vrl, config.progress, config.token);
    };
    return RunUnlessAbsent(DescribeFile(*resources[0], *item), fetch, config);
}

Task<Handle<Draw::Texture>> ServerClient::GetServerBanner(Shared<Core::Vrl> banner, Config config) {
    std::function fetch = [=, client = Handle(this)] { return client->Fetch<Picture>(banner, config.progress, config.token); };
    return RunUnlessAbsent(DescribeBanner(banner), fetch, config);
}
Task<Shared<Core::Vrl>> ServerClient::GetServerBannerVrl(Shared<Core::Vrl> banner, Config config) {
    std::function fetch = [=, client = Handle(this)] { return client->GetVrl(banner, config.progress, config.token); };
    return RunUnlessAbsent(DescribeBanner(banner), fetch, config);
}

Task<std::vector<float>> ServerClient::ReadNumbers(Task<Bytes> file) {
    static_assert(std::endian::native == std::endian::little);
    Bytes bytes = co_await file;
    if (bytes->size() % sizeof(float)) throw Error("Failed to load as floats: length=" + std::to_string(bytes->size()));
    std::vector<float> numbers(bytes->size() / sizeof(float));
    std::memcpy(numbers.data(), bytes->data(), bytes->size());
    co_return numbers;
}

Task<> ServerClient::CheckCompatibility(Shared<Core::IItem> item, Config config) {
    auto texts = I18n::ForSource(GetTextSource(), item->GetType(), [](auto& kind) { return kind.Compatibility; });
    if (!config.loading.IsAbsent()) config.loading.Set(texts.Loading.Value());
    if (!config.progress.IsAbsent()) config.progress.Set(0);
    if (item->IsCompatible()) {
        if (!config.progress.IsAbsent()) config.progress.Set(1);
        co_return;
    }
    String record = Core::ItemTypeUtils::GetRecordName(item->GetType());
    auto error = std::make_exception_ptr(Error(Join("Incompatible: T=", record, " item.Name=", item->Name()).ToStd()));
    co_await Web::WebUtils::Tell(error, TextsOf(texts, item->Title()).error, config);
    std::rethrow_exception(error);
}

}  // namespace Vantrel::Clients
