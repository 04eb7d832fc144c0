#include "App.h"

#include "Account/Account.h"
#include "Ads/AdSystem.h"
#include "Animation/AnimationSystem.h"
#include "AppData/AppDataSystem.h"
#include "Assets/Assets.h"
#include "Audio/MenuMusic.h"
#include "Audio/NativeAudioSystem.h"
#include "Audio/UISfxSystem.h"
#include "Canvas/CanvasSystem.h"
#include "Canvas/GfxSystem.h"
#include "Canvas/GlowSystem.h"
#include "Clients/ClientSystem.h"
#include "Details/Details.h"
#include "Devices/CameraSystem.h"
#include "Devices/TouchSystem.h"
#include "Internationalization/InternationalizationSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Links/Links.h"
#include "Logging/AnalyticsSystem.h"
#include "Logging/LoggingSystem.h"
#include "Rooms/Rooms.h"
#include "Routing/Screens.h"
#include "Settings/Settings.h"
#include "Settings/SettingsPage.h"
#include "Settings/SettingsSystem.h"
#include "Storage/TempContainer.h"
#include "Theme/ContentSystem.h"
#include "Theme/ThemeSystem.h"
#include "UI/Developer/Developer.h"
#include "UI/NativeWidget.h"
#include "base/Frame.h"
#include "files/DataFolder.h"
#include "input/Input.h"
#include "loop/FrameLoop.h"
#include "loop/Window.h"

namespace Vantrel {

// Follows the setting a second after its last change: its slider would otherwise move away from under the pointer.
static Dep<float> MakeRestedScale() {
    Ref rested(Settings::UI::Scale.Value());
    Watch(Settings::UI::Scale, [rested](float now) {
        using namespace Animation;
        auto step = [=](float progress) {
            if (progress == 1) rested.Set(now);
        };
        Spawn(AnimationSystem::Tween(rested.GetCell(), nullptr, step, Easing::Linear, 0, 1, Duration::Long));
    });
    return rested;
}

Task<> App::Main() {
    Assets::Preload();
    TempContainer::ClearAll();
    Logging::LoggingSystem::Initialize();
    Lifecycle::LifecycleSystem::Initialize();
    Animation::AnimationSystem::Initialize(Lifecycle::LifecycleSystem::Time());
    Audio::NativeAudioSystem::Initialize();
    Audio::UISfxSystem::Initialize();
    Touch::TouchSystem::Initialize();
    UI::UISystem::Initialize();
    Clients::ClientSystem::Initialize();
    AppData::AppDataSystem::Initialize();
    Content::ContentSystem::Initialize();
    Settings::SettingsSystem::Initialize();
    Theme::ThemeSystem::Initialize();
    Settings::SettingsSystem::LateInitialize();
    Lifecycle::LifecycleSystem::LateInitialize();
    Internationalization::InternationalizationSystem::Initialize();
    Camera::CameraSystem::Initialize();
    Canvas::CanvasSystem::Initialize(MakeRestedScale(), Theme::ThemeSystem::CurrentTheme());
    Glow::GlowSystem::Initialize();
    Gfx::GfxSystem::Initialize();
    Audio::MenuMusic::Initialize();
    Routes::ConnectLinks();
    Routes::ConnectRooms();
    Ads::AdSystem::Initialize();
    auto& screens = Routing::GetScreens();
    screens.settings = Routes::SettingsPage;
    screens.account = Routes::Account;
    screens.prepareAd = Ads::AdSystem::Prepare;
    Routes::GetDestinations().openProfile = Routes::OpenProfile;
    Analytics::AnalyticsSystem::Initialize();

    co_await Audio::MenuMusic::LoadBgm();
    co_await Frame::Next();
    UI::Developer::Start();
    screens.startTitle();
}

static void RunInWindow(const std::string& launchLink, const std::function<void()>& prepare) {
    auto onLink = [](const std::string& link) {
        Loop::OpenWindow()->Raise();
        if (!link.empty()) Loop::SendMessage("ReceiveDeepLink", link);
    };
    auto instance = Files::Instance::Claim(launchLink, onLink);
    if (!instance) {
        std::puts("Vantrel is already running. Its window has been brought to the front.");
        return;
    }

    Loop::SetLaunchLink(launchLink);
    Loop::Window window(Loop::Window::Kind::OnDisplay, 1422, 800);
    if (auto icon = Assets::ProgramIcon.Get()) window.SetIcon(*icon);
    Input::Start();
    prepare();
    std::exception_ptr failure;
    auto start = App::Main();
    start.WhenDone([&failure, state = start.GetState()] {
        failure = state->Failure();
        if (failure) Loop::Quit();
    });
    if (!failure) Loop::Run();
    instance->StopListening();
    Loop::TearDown();
    if (failure) std::rethrow_exception(failure);
}

int App::Run(const std::string& launchLink, const std::function<void()>& prepare, const TellFailure& tellFailure) {
    try {
        RunInWindow(launchLink, prepare);
        return 0;
    } catch (const std::exception& error) {
        LogException(std::current_exception());
        tellFailure(error.what());
        return 1;
    }
}

}  // namespace Vantrel
