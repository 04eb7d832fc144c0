#include "Account/ProfileEditors.h"

#include "Assets/Assets.h"
#include "Browsing/ItemViews.h"
#include "Fields/ChoiceFields.h"
#include "Fields/StyleFields.h"
#include "Fields/TextFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Routing/Layout.h"
#include "Theme/ContentSystem.h"
#include "UI/Common/Avatars.h"
#include "UI/Common/Stacks.h"
#include "text/Characters.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using namespace UI::Common::Fields;
using Choices = Options<String>;

Handle<UI::Widget> MakeConfirm(const Dep<bool>& canConfirm, Action confirm) {
    return MakeButtonRow({
        New<ImgLblBtn>()->Icon(Assets::Check.Get())->Title(I18n::Common.Confirm)->Type(BtnType::Success)->Enabled(canConfirm)
            ->OnClick(std::move(confirm)),
    });
}
bool HasLength(const String& text, int min, int max) {
    int length = Text::CountCharacters(text);
    return length >= min && length <= max;
}
// Whether the service accepts the text as the name of a look.
bool IsLookName(const String& text) { return HasLength(text, 1, 16); }

// Adds the looks that come with themes.
Choices WithThemes(Choices choices) {
    for (auto& theme : Content::ContentSystem::Themes().Value()) choices.Set(Join("theme-", theme->name), theme->title);
    return choices;
}

struct EditNameRoute final : Routing::Form<Routing::StepRoute<String>> {
    String name;
    explicit EditNameRoute(String now) : name(std::move(now)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::AvatarPlayer; }
    Dep<String> MenuTitle() override { return I18n::Routes.UserProfile.EditName.Title; }

    Task<Routing::RouteContent> Setup() override {
        constexpr int Limit = 24;
        const auto& texts = I18n::Routes.UserProfile.EditName.Name;
        Ref typed(name);
        auto trimmed = Computed(typed, [](const String& now) { return String(Text::Trim(now)); });
        auto isNew = Computed(trimmed, [this](const String& now) { return now != name && HasLength(now, 1, Limit); });
        co_return Widgets({
            New<TxtInputField>()->Title(texts.Title)->Description(texts.Description)->Expanded(true)->Value(typed)->DefaultValue(name)
                ->Icon(Assets::AvatarPlayer.Get())->Placeholder(texts.Placeholder)->CharacterLimit(Limit),
            MakeConfirm(isNew, [=, this] { onNext(trimmed.Value()); }),
        });
    }
};

struct EditAboutMeRoute final : Routing::Form<Routing::StepRoute<String>> {
    String aboutMe;
    explicit EditAboutMeRoute(String now) : aboutMe(std::move(now)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Description; }
    Dep<String> MenuTitle() override { return I18n::Routes.UserProfile.EditAboutMe.Title; }

    Task<Routing::RouteContent> Setup() override {
        constexpr int Limit = 1024;
        const auto& texts = I18n::Routes.UserProfile.EditAboutMe.AboutMe;
        Ref typed(aboutMe);
        auto isNew = Computed(typed, [this](const String& now) { return now != aboutMe && HasLength(now, 0, Limit); });
        co_return Widgets({
            New<TxtAreaField>()->Title(texts.Title)->Description(texts.Description)->Expanded(true)->Value(typed)->DefaultValue(aboutMe)
                ->Placeholder(texts.Placeholder)->CharacterLimit(Limit),
            MakeConfirm(isNew, [=, this] { onNext(typed.Value()); }),
        });
    }
};

struct EditBannerRoute final : Routing::Form<Routing::StepRoute<String>> {
    String banner;
    explicit EditBannerRoute(String now) : banner(std::move(now)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::AvatarPlayer; }
    Dep<String> MenuTitle() override { return I18n::Routes.UserProfile.EditBanner.Title; }

    Task<Routing::RouteContent> Setup() override {
        const auto& texts = I18n::Routes.UserProfile.EditBanner.Banner;
        Ref chosen(banner);
        auto isNew = Computed(chosen, [this](const String& now) { return now != banner && IsLookName(now); });
        auto preview = CreateBanner({
            .getTexture = [chosen](CancellationToken run) { return GetThemeBanner(ThemeImage::Banner, chosen.Value(), run); },
            .scrollable = true,
            .deps = {chosen, Content::ContentSystem::Themes()},
        });
        co_return Widgets({
            New<SelectField<String>>()->Title(texts.Title)->Description(texts.Description)->Expanded(true)->Value(chosen)
                ->DefaultValue(banner)->Options(WithThemes({{"none", texts.None}})),
            MakeConfirm(isNew, [=, this] { onNext(chosen.Value()); }),
        }).WithBackgrounds(preview);
    }
};

struct EditAvatarRoute final : Routing::Form<Routing::StepRoute<Avatar>> {
    UserProfile user;
    Ref<String> type, foreground, foregroundColor, background, backgroundColor;
    explicit EditAvatarRoute(UserProfile now)
        : user(std::move(now)), type(user->avatarType), foreground(user->avatarForegroundType),
          foregroundColor(user->avatarForegroundColor), background(user->avatarBackgroundType),
          backgroundColor(user->avatarBackgroundColor) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::AvatarPlayer; }
    Dep<String> MenuTitle() override { return I18n::Routes.UserProfile.EditAvatar.Title; }

    Task<Routing::RouteContent> Setup() override {
        auto preview = Computed(
            {type, foreground, foregroundColor, background, backgroundColor}, [this] { return MakePreview(); });
        auto isNew = Computed(preview, [this](const UserProfile& now) {
            return now != user && IsLookName(now->avatarType) && IsLookName(now->avatarForegroundType) &&
                IsLookName(now->avatarForegroundColor) && IsLookName(now->avatarBackgroundType) &&
                IsLookName(now->avatarBackgroundColor);
        });
        co_return Widgets({
            New<UserAvatar>()->Profile(preview)->Token(token)->Width(200)->Height(200),
            MakeFields(),
            MakeConfirm(isNew, [this] {
                onNext({type.Value(), foreground.Value(), foregroundColor.Value(), background.Value(),
                    backgroundColor.Value()});
            }),
        });
    }

    UserProfile MakePreview() const {
        auto shown = *user;
        shown.avatarType = type.Get();
        shown.avatarForegroundType = foreground.Get();
        shown.avatarForegroundColor = foregroundColor.Get();
        shown.avatarBackgroundType = background.Get();
        shown.avatarBackgroundColor = backgroundColor.Get();
        return shown;
    }

    // If the avatar is a theme's picture, the fields below it have no effect and are disabled.
    Handle<UI::Widget> MakeFields() const {
        const auto& texts = I18n::Routes.UserProfile.EditAvatar;
        auto hasParts = Computed(type, [](const String& now) { return now == "default"; });
        auto hasBackgroundColor = Computed({hasParts, background}, [=, background = background] {
            return hasParts.Get() && background.Get() == "default";
        });
        auto make = [](auto field, const auto& words, const Ref<String>& value, Dep<bool> isEnabled) {
            return field->Title(words.Title)->Description(words.Description)->Value(value)->DefaultValue(value.Value())->Enabled(isEnabled);
        };
        const auto& foregrounds = texts.Foreground;
        return New<Rows>()->PreferredHeight()->Gap(20)->Children({
            make(New<SelectField<String>>(), texts.Avatar, type, true)->Options(WithThemes({{"default", texts.Avatar.Default}})),
            make(New<SelectField<String>>(), foregrounds, foreground, hasParts)->Options({
                {"player", foregrounds.Player}, {"heart", foregrounds.Heart}, {"hat", foregrounds.Hat},
                {"fish", foregrounds.Fish}, {"paw", foregrounds.Paw},
            }),
            make(New<ColorField>(), texts.ForegroundColor, foregroundColor, hasParts),
            make(New<SelectField<String>>(), texts.Background, background, hasParts)
                ->Options(WithThemes({{"default", texts.Background.Default}})),
            make(New<ColorField>(), texts.BackgroundColor, backgroundColor, hasBackgroundColor),
        });
    }
};

}  // namespace

Handle<Routing::StepRoute<String>> EditName(String name) { return New<EditNameRoute>(std::move(name)); }
Handle<Routing::StepRoute<Avatar>> EditAvatar(UserProfile user) { return New<EditAvatarRoute>(std::move(user)); }
Handle<Routing::StepRoute<String>> EditBanner(String bannerType) { return New<EditBannerRoute>(std::move(bannerType)); }
Handle<Routing::StepRoute<String>> EditAboutMe(String aboutMe) { return New<EditAboutMeRoute>(std::move(aboutMe)); }

}  // namespace Vantrel::Routes
