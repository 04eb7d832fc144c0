#include "Clients/ContentClient.h"

#include "Core/Product.h"
#include "I18n/Clients.h"
#include "Resources/ResourceClient.h"
#include "Web/WebUtils.h"

namespace Vantrel::Clients::ContentClient {

using Web::RequestConfig, Web::WebUtils::RunTask, Web::WebUtils::TaskTexts, Web::WebUtils::TextsOf;

namespace {

String InfoAddress() { return Join(Product::Current().contentHost, "/info.json"); }

TaskTexts InfoTexts() { return TextsOf(I18n::Clients.Content.Info); }

Task<bool> AskIsInfoCacheValid(String eTag, CancellationToken token) {
    auto hrq = Web::Hrq::WithHeader(Web::Hrq::Head(InfoAddress()), "If-None-Match", eTag);
    co_await Web::Hrq::Send(hrq, token);
    co_return hrq.Status() == 304;
}

Task<InfoAnswer> AskInfo(CancellationToken token) {
    auto hrq = Web::Hrq::Get(InfoAddress());
    co_await Web::Hrq::Send(hrq, token);
    co_return InfoAnswer{Web::Hrq::Json<Core::Content::ContentInfo>(hrq), hrq.Header("ETag")};
}

using Textures = std::unordered_map<Shared<Core::Vrl>, Handle<Draw::Texture>>;
using TextureCache = std::shared_ptr<Textures>;  // null while caching is off
[[clang::no_destroy]] TextureCache avatars, avatarBackgrounds, multiplayerBanners;

// What differs between the kinds of pictures.
struct ImageKind {
    TaskTexts texts;
    TextureCache cache;
};
ImageKind Describe(ThemeImage image, const String& title) {
    auto kind = [&](const I18n::TaskI18n& task, TextureCache cache) { return ImageKind{TextsOf(task, title), cache}; };
    auto& texts = I18n::Clients.Content.Theme;
    switch (image) {
        case ThemeImage::Thumbnail: return kind(texts.Thumbnail, nullptr);
        case ThemeImage::Background: return kind(texts.Background, nullptr);
        case ThemeImage::Avatar: return kind(texts.Avatar, avatars);
        case ThemeImage::AvatarBackground: return kind(texts.AvatarBackground, avatarBackgrounds);
        case ThemeImage::Banner: return kind(texts.Banner, nullptr);
        case ThemeImage::MultiplayerBanner: return kind(texts.MultiplayerBanner, multiplayerBanners);
    }
    throw Error("Not a theme's picture: " + std::to_string(static_cast<int>(image)));
}

Core::RL ToRL(const Core::Vrl& vrl) { return ResourceClient::ToRL(vrl, Product::Current().contentHost); }

}  // namespace

Task<bool> IsInfoCacheValid(String eTag, RequestConfig config) {
    return RunTask<bool>(InfoTexts(), config, [=] { return AskIsInfoCacheValid(eTag, config.token); });
}

Task<InfoAnswer> GetInfo(RequestConfig config) {
    return RunTask<InfoAnswer>(InfoTexts(), config, [=] { return AskInfo(config.token); });
}

Task<Handle<Draw::Texture>> GetThemeImage(ThemeImage image, String title, Shared<Core::Vrl> vrl, RequestConfig config) {
    auto [texts, cache] = Describe(image, title);
    if (cache && cache->contains(vrl)) co_return cache->at(vrl)->Copy();
    auto texture = co_await RunTask<Handle<Draw::Texture>>(texts, config,
        [=] { return ResourceClient::GetTexture2D(ToRL(*vrl), config.progress, config.token); });
    if (!cache) co_return texture;
    (*cache)[vrl] = texture;
    co_return texture->Copy();
}

Task<String> GetThemeBackgroundHash(String title, Shared<Core::Vrl> vrl, RequestConfig config) {
    return RunTask<String>(Describe(ThemeImage::Background, title).texts, config,
        [=] { return ResourceClient::GetHash(ToRL(*vrl), config.progress, config.token); });
}

void SetCacheEnabled(bool enabled) {
    for (TextureCache* cache : {&avatars, &avatarBackgrounds, &multiplayerBanners}) {
        if (!enabled) *cache = nullptr;
        else if (!*cache) *cache = std::make_shared<Textures>();
    }
}

}  // namespace Vantrel::Clients::ContentClient
