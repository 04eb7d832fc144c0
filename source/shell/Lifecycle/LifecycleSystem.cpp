#include "Lifecycle/LifecycleSystem.h"

#include "Assets/Screen.h"
#include "DeepLink/DeepLinkUtils.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "UI/Popup/PopupExtensions.h"
#include "base/Frame.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "web/Uri.h"

namespace Vantrel::Lifecycle {

namespace {

struct Values {
    Ref<double> time, back;
    Ref<bool> hasFocus;
    Ref<Rect> screenSafeArea;
    Ref<Handle<DeepLink::IDeepLinkHandler>> pendingLink;
    std::vector<Action> backTakers;
};
[[clang::no_destroy]] Values values;

void OnDeepLinkActivated(const String& url) {
    auto link = DeepLink::DeepLinkUtils::Parse(url, true);
    // The log must not contain the secrets of a sign-in: whoever finds them there could complete it. Another site may have
    // its secret in the path, so only its host is logged.
    auto site = link.As<DeepLink::ExternalLoginDeepLinkHandler>();
    String loggedUrl = site ? Join("vantrel://external-login/", site->host) : String(Web::ForLog(url));
    Log(LogLevel::Log, Join("Deep link activated: url=", loggedUrl));
    values.pendingLink.Set(link);
}

class LifecycleHook : public Loop::Receiver {
    void OnFrame() override {
        values.time.Set(Frame::Time());
        values.screenSafeArea.Set(Display::SafeArea());
    }
    void OnFocusChanged(bool hasFocus) override { values.hasFocus.Set(hasFocus); }
    void OnMessage(std::string_view name, std::string_view text) override {
        if (name == "BackButtonPressed") LifecycleSystem::PressBack();
        if (name == "ReceiveDeepLink") OnDeepLinkActivated(text);
        if (name == "CannotOpenOutside") Spawn(UI::Popup::ShowOpenError(text));
    }
};

}  // namespace

void LifecycleSystem::Initialize() {
    values = {Ref(0.0), Ref(0.0), Ref(true), Ref(Display::SafeArea()),
        Ref(DeepLink::DeepLinkUtils::Parse(Loop::LaunchLink(), true)), {}};
    Scene::Object::Create<LifecycleHook>("Lifecycle");
}

void LifecycleSystem::LateInitialize() {
    Within app(&Lifetime::App());
    WatchAndTrigger(Settings::Graphics::TargetFps, [](float fps) { Screen::SetFps(fps); });
}

void LifecycleSystem::CaptureBackKey(Action onPress) {
    values.backTakers.push_back(onPress);
    Lifetime::Current()->Enter([onPress] { std::erase(values.backTakers, onPress); });
}
bool LifecycleSystem::IsBackKeyCaptured() { return !values.backTakers.empty(); }
void LifecycleSystem::PressBack() {
    if (IsBackKeyCaptured()) values.backTakers.back()();
    else values.back.Set(values.time.Value());
}

const Dep<double>& LifecycleSystem::Time() { return values.time; }
const Dep<double>& LifecycleSystem::Back() { return values.back; }
const Dep<bool>& LifecycleSystem::HasFocus() { return values.hasFocus; }
const Dep<Rect>& LifecycleSystem::ScreenSafeArea() { return values.screenSafeArea; }
const Dep<Handle<DeepLink::IDeepLinkHandler>>& LifecycleSystem::PendingLink() { return values.pendingLink; }
void LifecycleSystem::ClearDeepLink() { values.pendingLink.Set(nullptr); }

}  // namespace Vantrel::Lifecycle
