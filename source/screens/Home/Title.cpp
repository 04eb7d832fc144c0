#include "Ads/AdSystem.h"
#include "Assets/Assets.h"
#include "Audio/MenuMusic.h"
#include "Audio/UISfxSystem.h"
#include "Canvas/CanvasSystem.h"
#include "Canvas/GlowSystem.h"
#include "Core/Product.h"
#include "Devices/CameraSystem.h"
#include "Home/CleanRepository.h"
#include "Home/Home.h"
#include "Home/TitleTheme.h"
#include "I18n/Title.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Routing/MainRouter.h"
#include "Settings/Pickers.h"
#include "Settings/Settings.h"
#include "UI/Common/Block.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routes {
namespace {

using namespace UI;
using namespace UI::Common;
using namespace Animation::Duration;
namespace Easing = Animation::Easing;
using Canvas::CanvasSystem::SetBackgroundAlpha, Canvas::CanvasSystem::SetBackgroundImage;
using Glow::GlowSystem::AnimateIn, Glow::GlowSystem::AnimateOut, Glow::GlowSystem::EnableRandom;
using Routing::MainRouter;
using Settings::Global::IsNewPlayer;

// ---- What comes after the title ----

void OpenHome() { New<MainRouter>()->Main(true)->OnExit(StartTitle)->Activate()->Push(Home); }

Task<> EndFirstSteps(Handle<MainRouter> steps) {
    if (!IsNewPlayer.Value()) co_return;
    IsNewPlayer.Set(false);
    steps->Deactivate();
    co_await AnimateIn();
    OpenHome();
    Spawn(AnimateOut());
}

// This router is not marked with Main(true), so links have to wait until the first steps are done.
void BeginFirstSteps() {
    Spawn(Ads::AdSystem::ShowConsentForm());
    auto router = New<MainRouter>()->OnExit([] {
        if (IsNewPlayer.Value()) StartTitle();
    })->Activate();
    Routing::StepChain(router).Step(SelectUILocalization).Step(LegalNotice).Step(SelectTheme)
        .CompleteAndRemoveAll([router] { return EndFirstSteps(router); });
}

void OpenNext() {
    Within app(&Lifetime::App());  // the title's own lifetime ends
    if (IsNewPlayer.Value()) BeginFirstSteps();
    else OpenHome();
}

// ---- The title ----

// A ring of light that grows out of the middle and leaves the screen dark.
float Ring(float progress, float radius, float largestRadius) {
    float width = largestRadius / 4, behind = progress * (largestRadius + 2 * width) - radius;
    if (width <= 0) return 0;
    return 0.25f * std::clamp(behind < width ? behind / width : 2 - behind / width, 0.0f, 1.0f);
}

constexpr float LogoHeight = 90, LogoWidth = 353.75f;

WidgetTransform PlaceLogo(float width, float bottom, float scale = 1) {
    return {{0.5f, 0}, {0.5f, 0}, {-width / 2, bottom}, {width / 2, bottom + LogoHeight}, scale};
}

class Title : public CompositeWidget {
    using Part = Ref<WidgetGroup>;
    static Part MakePart(float alpha) { return Part(WidgetGroup{alpha, false, false}); }

    TitleTheme theme_ = TitleTheme::Pick();
    Part all_ = MakePart(1), backdrop_ = MakePart(0), logo_ = MakePart(0), version_ = MakePart(0);
    Ref<WidgetTransform> logoPlace_{PlaceLogo(0, -LogoHeight / 2, 1.5f)};
    Ref<double> pulseStart_{std::numeric_limits<double>::infinity()};

    Handle<Widget> Setup() override {
        OnMounted([this] { return Play(); });
        auto square = Computed(Canvas::CanvasSystem::Size(), [](Vector2 size) {
            float half = std::min(size.x, size.y) / 2;
            return WidgetTransform{{0.5f, 0.5f}, {0.5f, 0.5f}, {-half, -half}, {half, half}};
        });
        auto pulse = Computed({pulseStart_, Lifecycle::LifecycleSystem::Time()}, [this] {
            double passed = Lifecycle::LifecycleSystem::Time().Value() - pulseStart_.Value();
            double alpha = passed < 0 ? 0 : (1 - std::cos(std::numbers::pi * passed)) / 2;
            return WidgetGroup{static_cast<float>(alpha), false, false};
        });
        return New<Div>()->Group(all_)->Children({
            New<Img>()->Texture(Assets::Backdrop.Get())->Color(theme_.surface)->Group(backdrop_)->Transform(square),
            New<Rows>()->Children({
                New<Div>()->Children({MakeLogo()}),
                New<Rows>()->Children({
                    New<Lbl>()->Text(Product::Current().version)->Color(theme_.text)->FontSize(36)->Height(60)
                        ->Group(version_),
                    New<Lbl>()->Text(I18n::Title.TapToStart)->Color(theme_.text)->FontSize(48)->Group(pulse),
                }),
            }),
        });
    }

    // The name comes out from behind the icon as the box becomes wider.
    Handle<Widget> MakeLogo() {
        float half = LogoHeight / 2;
        auto image = [this](const Assets::Texture& texture) { return New<Img>()->Texture(texture)->Color(theme_.text); };
        return New<Div>()->Group(logo_)->Transform(logoPlace_)->Children({
            image(Assets::VantrelLeft)->Transform({0, 0.5f}, {0, 0.5f}, {-half, -half}, {half, half}),
            New<Mask>()->Margin(55, 0, -half, 0)->Children({
                image(Assets::VantrelRight)->Maskable(true)->Transform({1, 0.5f}, {1, 0.5f}, {-343.75f, -half}, {0, half}),
            }),
        });
    }

    Task<> Play() {
        SetBackgroundAlpha(0);
        EnableRandom(false);
        Glow::GlowSystem::ClearRandom();
        CancellationSource cleaning;
        Spawn(CleanRepository(cleaning.Token()));
        co_await Frame::Next();

        bool isFirst = Audio::MenuMusic::Start(Frame::Time() + 1);
        co_await PaintCamera(isFirst ? Long : Short);
        co_await Fade(logo_, 0, 1, Long);
        co_await LandLogo();
        co_await ShowImage();
        Spawn(Glow::GlowSystem::Animate(Ring, 0.75f));
        Spawn(WidenLogo());
        Spawn(Fade(backdrop_, 0, 1, Long));
        co_await Frame::Delay(Medium);
        co_await Fade(version_, 0, 1, Medium);
        EnableRandom(true);
        pulseStart_.Set(Frame::Time());
        co_await New<Click>()->AsTask();

        Audio::UISfxSystem::Play(Audio::UISfxType::Start);
        Spawn(Fade(all_, 1, 0, Long));
        co_await AnimateIn();
        Camera::CameraSystem::SetToAlternatingBackground();
        SetBackgroundImage(nullptr);
        SetBackgroundAlpha(Theme::ThemeSystem::BackgroundAlpha);
        Spawn(AnimateOut());
        cleaning.Cancel();
        OpenNext();
        Destroy();
    }

    // Each part has a tween of its own, so that they can run side by side.
    Task<> Fade(Part part, float from, float to, float duration) {
        return Tween([part](float alpha) { part.Set({alpha, false, false}); },
            {.ease = Easing::Linear, .from = from, .to = to, .duration = duration, .owner = part.GetCell()});
    }

    Task<> PaintCamera(float duration) {
        return Tween([from = Camera::CameraSystem::BackgroundColor(), to = theme_.background](float t) {
            Camera::CameraSystem::SetTo(Lerp(from, to, t));
        }, {.duration = duration});
    }

    Task<> LandLogo() {
        return Tween([place = logoPlace_](float t) {
            place.Set(PlaceLogo(0, LogoHeight / 2 * (Easing::InQuint(t) - 1), 1.5f - 0.5f * Easing::InBack(t)));
        }, {.ease = Easing::Linear, .duration = Medium, .owner = logoPlace_.GetCell()});
    }

    Task<> WidenLogo() {
        return Tween([place = logoPlace_](float width) { place.Set(PlaceLogo(width, 0)); },
            {.to = LogoWidth, .duration = Long, .owner = logoPlace_.GetCell()});
    }

    // If the picture cannot be loaded, the title is shown without it.
    Task<> ShowImage() {
        try {
            SetBackgroundImage(co_await theme_.image);
        } catch (const std::exception&) {
            LogException(std::current_exception());
        }
        Spawn(Tween(SetBackgroundAlpha, {.ease = Easing::Linear, .duration = Long}));
    }
};

}  // namespace

Handle<Widget> MakeTitle() { return New<Title>(); }
void StartTitle() { MakeTitle()->Render(); }

}  // namespace Vantrel::Routes
