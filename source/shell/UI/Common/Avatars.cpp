#include "UI/Common/Avatars.h"

#include "Assets/Assets.h"
#include "Clients/ContentClient.h"
#include "Clients/ServiceClient.h"
#include "Theme/ContentSystem.h"
#include "UI/Common/AsyncImg.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"
#include "Values/HtmlColor.h"

namespace Vantrel::UI::Common {

using Clients::ContentClient::ThemeImage;
using Theme = Shared<Core::Content::ContentTheme>;

static Handle<Draw::Texture> GetShape(const String& type) {
    if (type == "fish") return Assets::AvatarFish;
    if (type == "hat") return Assets::AvatarHat;
    if (type == "heart") return Assets::AvatarHeart;
    if (type == "paw") return Assets::AvatarPaw;
    return Assets::AvatarPlayer;
}

static WidgetTransform MiddleSquare() { return {{0.25f, 0.25f}, {0.75f, 0.75f}}; }

Handle<Widget> UserAvatar::Setup() {
    auto shape = Computed(profile, [](const UserProfile& user) { return GetShape(user->avatarForegroundType); });
    auto shapeColor = Computed(profile, [](const UserProfile& user) { return user->ParsedAvatarForegroundColor(); });
    auto plateColor = Computed(profile, [](const UserProfile& user) { return user->ParsedAvatarBackgroundColor(); });
    auto themes = Computed({Content::ContentSystem::Themes(), profile}, [this] {
        using Content::ContentSystem::FindTheme;
        return std::pair(FindTheme(profile.Get()->avatarType), FindTheme(profile.Get()->avatarBackgroundType));
    });

    auto showTheme = [this](const Theme& theme, ThemeImage image, const Shared<Core::Vrl>& vrl) {
        return New<AsyncImg>()->Get([=](CancellationToken run) {
            return Clients::ContentClient::GetThemeImage(image, theme->title, vrl, {.token = run});
        })->DefaultTexture(Assets::AvatarBackground.Get())->DefaultSize(1)
            ->DefaultColor(HtmlColor::FromOrDefault(theme->mainBackground))->Token(token)->Maskable(maskable);
    };
    return New<Div>()->ChildrenReactive(Computed(themes, [=, this](const std::pair<Theme, Theme>& now) -> Widgets {
        const auto& [whole, plate] = now;
        if (whole) return {showTheme(whole, ThemeImage::Avatar, whole->avatar)};
        Handle<Widget> below;
        if (plate) below = showTheme(plate, ThemeImage::AvatarBackground, plate->avatarBackground);
        else below = New<Img>()->Texture(Assets::AvatarBackground.Get())->Color(plateColor)->Maskable(maskable);
        return {below, New<Img>()->Texture(shape)->Color(shapeColor)->Maskable(maskable)->Transform(MiddleSquare())};
    }));
}

Handle<Widget> UserAvatarByHandle::Setup() {
    Ref<bool> isLoading{true};
    profile_ = Ref(UserProfile());
    loader_.emplace([this](CancellationToken run) { return FetchProfile(std::move(run)); }, isLoading, token);
    WatchAndTrigger(handle, [this] { loader_->Load(); });
    OnUnmount([this] { loader_->Cancel(); });

    auto icon = Computed(isBlacklisted, [](bool hidden) { return hidden ? Assets::Transparent.Get() : Assets::User.Get(); });
    return New<Div>()->ChildrenReactive(Computed({isLoading, profile_}, [=, this]() -> Widgets {
        if (isLoading.Value()) return {New<Loading>()->Maskable(maskable)->Transform(MiddleSquare())};
        if (auto user = profile_.Value()) return {New<UserAvatar>()->Profile(user)->Token(token)->Maskable(maskable)};
        return {New<Img>()->Texture(icon)->Color(Vantrel::Theme::Text::Disabled)->Maskable(maskable)};
    }));
}

Task<> UserAvatarByHandle::FetchProfile(CancellationToken run) {
    profile_.Set(nullptr);
    if (handle.Get().IsNullOrEmpty()) co_return;
    try {
        auto found = co_await Clients::ServiceClient::GetUserProfileCached(handle.Value(), run);
        if (!run.IsCancelled()) profile_.Set(found);
    } catch (...) {
        // The plain icon is shown if the profile cannot be fetched.
    }
}

}  // namespace Vantrel::UI::Common
