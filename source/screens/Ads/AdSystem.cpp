#include "Ads/AdSystem.h"

#include "Ads/AdServices.h"
#include "Audio/MenuMusic.h"
#include "I18n/Common.h"
#include "Settings/Settings.h"
#include "UI/Common/Loading.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "UI/CompositeWidget.h"
#include "base/Format.h"
#include "base/Frame.h"

namespace Vantrel::Ads::AdSystem {

namespace {

struct State {
    bool isUpdated = false, isFormDue = false, isStarted = false;
    bool isNewPlayer = false;  // until the first chance for an advertisement
    Handle<Advertisement> loaded;
    bool isLoading = false;
    double lastChance = -std::numeric_limits<double>::infinity();
};
[[clang::no_destroy]] State state;

// Returns whether the step succeeded. The user has not asked for most of these steps, so errors are only logged.
Task<bool> Try(Task<> step, const char* failure) {
    try {
        co_await step;
        co_return true;
    } catch (const ServiceError& error) {
        Log(LogLevel::Error, Format("{0}: code={1} message={2}", failure, error.code, error.what()));
    }
    co_return false;
}

Task<> Update() {
    state.isUpdated = co_await Try(GetServices().consent->Update(), "Failed to update consent information");
    state.isFormDue = true;
}

}  // namespace

// ---- Consent ----

void Initialize() {
    state = {.isNewPlayer = Settings::Global::IsNewPlayer.Value()};
    if (GetServices().consent) Spawn(Update());
}

Task<> ShowConsentForm() {
    if (!std::exchange(state.isFormDue, false)) co_return;
    auto [consent, ads, unit] = GetServices();
    co_await Try(consent->ShowRequiredForm(), "Failed to show consent form");
    if (consent->IsGiven()) {
        ads->SetPersonalizedAds(1);
        ads->SetMetadata("gdpr.consent", true);
        ads->SetMetadata("privacy.consent", true);
        ads->SetCcpaStatus(true);
    }
    co_await ads->Initialize();
    state.isStarted = true;
}

Action GetPrivacyOptions() {
    if (!state.isUpdated || !GetServices().consent->NeedsOptions()) return nullptr;
    return [] { Spawn(Try(GetServices().consent->ShowOptions(), "Failed to show privacy options form")); };
}

// ---- Advertisements ----

static Task<> LoadNext() {
    state.isLoading = true;
    co_await ShowConsentForm();
    if (state.isStarted) state.loaded = co_await GetServices().ads->Load(GetServices().unit);
    state.isLoading = false;
}
void Load() {
    if (!GetServices().ads || state.loaded || state.isLoading) return;
    Within app(&Lifetime::App());  // it outlives the caller: it is for whichever play ends next
    Spawn(LoadNext());
}

static Handle<Advertisement> TakeLoaded() {
    auto loaded = std::exchange(state.loaded, nullptr);
    Load();
    return loaded;
}

// A loading ring over the screen, which fades in and out. Shown if the advertisement is not loaded yet.
class Waiting : public UI::CompositeWidget {
public:
    void Begin() {
        Render();
        Spawn(Tween([alpha = alpha_](float t) { alpha.Set(t); }));
    }
    Task<> End() {
        co_await Tween([alpha = alpha_](float t) { alpha.Set(1 - t); });
        Destroy();
    }

protected:
    Handle<Widget> Setup() override {
        using namespace UI::Common;
        auto group = Computed(alpha_, [](float now) { return UI::WidgetGroup{now, false, false}; });
        return New<Rows>()->Gap(20)->Group(group)->Children({
            New<Loading>()->Width(100)->Height(100),
            New<Lbl>()->Text(I18n::Common.Loading)->Height(40),
        });
    }

private:
    Ref<float> alpha_{0.0f};
};

static Task<> Show() {
    constexpr double Interval = 300, Patience = 5;
    double start = Frame::RealTime();
    if (start - state.lastChance < Interval) co_return;
    state.lastChance = start;
    if (std::exchange(state.isNewPlayer, false)) co_return;

    auto ad = TakeLoaded();
    auto waiting = ad ? nullptr : New<Waiting>();
    if (waiting) waiting->Begin();
    while (!ad && Frame::RealTime() - start <= Patience) {
        co_await Frame::Next();
        ad = TakeLoaded();
    }
    if (ad) {
        co_await ad->Show(Audio::MenuMusic::Disable);
        Audio::MenuMusic::Enable();
    }
    if (waiting) Spawn(waiting->End());
}

std::function<Task<>()> Prepare() {
    if (!GetServices().ads) return nullptr;
    Load();
    return Show;
}

}  // namespace Vantrel::Ads::AdSystem
