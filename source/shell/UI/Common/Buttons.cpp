#include "UI/Common/Buttons.h"

#include "AppData/UserState.h"
#include "Assets/Assets.h"
#include "Audio/UISfxSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "UI/Common/Avatars.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "UI/Hooks.h"
#include "base/Format.h"
#include "base/Frame.h"

namespace Vantrel::UI::Common {

using Audio::UISfxType;
namespace UISfxSystem = Audio::UISfxSystem;

Handle<Scene::Object> Btn::Build() { return Scene::Object::Create<Scene::RawImage, Hooks::ClickableHook>("Btn"); }

Color Btn::GetColor(bool isEntered, bool isPressed) const {
    if (!enabled.Value()) return Theme::Button::Disabled.Value();
    if (isPressed) {
        return type == BtnType::Success ? Theme::Main::Success.Value()
            : type == BtnType::Warning  ? Theme::Main::Warning.Value()
                                        : Theme::Button::Pressed.Value();
    }
    if (isEntered) return Theme::Button::Highlighted.Value();
    return Theme::Button::Normal.Value().MultiplyAlpha(type == BtnType::Transparent ? 0 : 1);
}

static UISfxType HeadSound(BtnType type) {
    return type == BtnType::Success ? UISfxType::HeadSuccess
        : type == BtnType::Warning  ? UISfxType::HeadWarning
                                    : UISfxType::HeadNormal;
}
static UISfxType TailSound(BtnType type) {
    return type == BtnType::Success ? UISfxType::TailSuccess
        : type == BtnType::Warning  ? UISfxType::TailWarning
                                    : UISfxType::TailNormal;
}

void Btn::Bind() {
    Ref<bool> isEntered{false}, isPressed{false};
    auto& image = *GetObject().Get<Scene::RawImage>();
    image.isMaskable = maskable;
    auto& hook = *GetObject().Get<Hooks::ClickableHook>();
    hook.onEnter = [isEntered] { isEntered.Set(true); };
    hook.onExit = [isEntered] { isEntered.Set(false); };
    hook.onDown = [this, isPressed] {
        isPressed.Set(true);
        if (enabled.Value() && type != BtnType::Silent) UISfxSystem::Play(HeadSound(type));
        PressBegan();
    };
    hook.onUp = [this, isPressed] {
        isPressed.Set(false);
        PressEnded();
    };
    hook.onClick = [this] {
        if (!enabled.Value()) return;
        if (type != BtnType::Silent) UISfxSystem::Schedule(TailSound(type));
        onClick();
    };
    auto color = Computed({enabled, isEntered, isPressed, Theme::Main::Success, Theme::Main::Warning, Theme::Button::Normal,
                              Theme::Button::Highlighted, Theme::Button::Pressed, Theme::Button::Disabled},
        [=, this] { return GetColor(isEntered.Value(), isPressed.Value()); });
    WatchAndTrigger(Tween(color), [&image](Color now) { image.color = now; });
}

constexpr double Never = std::numeric_limits<double>::infinity();

void HoldBtn::Bind() {
    Btn::Bind();
    repeatTime_ = Never;
    Watch(Lifecycle::LifecycleSystem::Time(), [this](double now) {
        if (now >= repeatTime_ && enabled.Value()) onTrigger();
    });
}

void HoldBtn::PressBegan() {
    repeatTime_ = Frame::Time() + 0.2;
    if (enabled.Value()) onTrigger();
}

void HoldBtn::PressEnded() { repeatTime_ = Never; }

Handle<Btn> CompositeBtn::MakeBtn(Widgets content) {
    return CreateBtn()->Type(type)->Enabled(enabled)->Maskable(maskable)->OnClick(onClick)->Children(std::move(content));
}

Handle<Widget> LblBtn::Setup() {
    return MakeBtn({New<Lbl>()->Text(title)->Color(MakeContentColor())->Maskable(maskable)->Margin(15, 10)});
}

Handle<Widget> ImgBtn::Setup() {
    return MakeBtn({New<Img>()->Texture(icon)->Color(MakeContentColor())->Maskable(maskable)->Margin(padding)});
}

Handle<Widget> ImgLblBtn::Setup() {
    auto color = MakeContentColor();
    return MakeBtn({
        New<Img>()->Texture(icon)->Color(color)->Maskable(maskable)->Transform({0, 0}, {0, 1}, {10, 10}, {50, -10}),
        New<Lbl>()->Text(title)->Color(color)->Maskable(maskable)->Margin(65, 10, 15, 10),
    });
}

Handle<ImgLblBtn> MakeButton(Handle<Draw::Texture> icon, Dep<String> title, Action click) {
    return New<ImgLblBtn>()->Icon(std::move(icon))->Title(std::move(title))->OnClick(std::move(click));
}
Action IgnoreDoubleTap(Action act) {
    constexpr double DoubleTapTime = 0.3;
    return [act = std::move(act), start = Frame::Time()] {
        if (Frame::Time() >= start + DoubleTapTime) act();
    };
}
Handle<Widget> MakeButtonRow(Widgets buttons) {
    return New<Cols>()->Main(Alignment::End)->Height(60)->Children(std::move(buttons));
}

Handle<Widget> LargeBtn::Setup() {
    auto badge = Computed(count, [](int now) { return WidgetGroup{now < 1 ? 0.0f : 1.0f, false, false}; });
    return MakeBtn({
        New<Img>()->Texture(icon)->Margin(60, 20, 60, 80),
        New<Lbl>()->Text(title)->Margin(20, 160, 20, 20),
        New<Bg>()->Color(Theme::Main::Warning)->Group(badge)->Transform({1, 1}, {1, 1}, {-60, -60}, {0, 0})->Children({
            New<Lbl>()->Text(Computed(count, [](int now) { return ToText(now); }))->Margin(10),
        }),
    });
}

Handle<Widget> AccountBtn::Setup() {
    auto profile = AppData::UserState::Profile();
    auto isSignedIn = Computed(profile, [](const UserProfile& user) { return !user.IsNull(); });
    auto picture = Computed(isSignedIn, [profile](bool isKnown) -> Widgets {
        if (isKnown) return {New<UserAvatar>()->Profile(profile)};
        return {New<Img>()->Texture(Assets::AvatarPlayer.Get())};
    });
    return MakeBtn({
        New<Div>()->Margin(60, 20, 60, 80)->ChildrenReactive(picture),
        New<Lbl>()->Text(title)->Margin(20, 160, 20, 20),
    });
}

Handle<Widget> MenuBtn::Setup() {
    return MakeBtn({
        New<Img>()->Texture(icon)->Transform({0, 0}, {0, 1}, {20, 20}, {60, -20}),
        New<Lbl>()->Text(title)->Margin(80, 20, 20, 20)->Alignment(Vantrel::Text::Anchor::MiddleLeft),
    });
}

}  // namespace Vantrel::UI::Common
