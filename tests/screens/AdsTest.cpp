#include <gtest/gtest.h>

#include "Ads/AdServices.h"
#include "Ads/AdSystem.h"
#include "Audio/MenuMusic.h"
#include "Routing/MainRouter.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Ads;

namespace {

// What the two fake services answer, and a record of the calls that they get.
struct Script {
    std::string calls;
    bool isGiven = true, hasAds = true;
    Completion<> updated;
};

struct ScriptedConsent : ConsentService {
    Script& script;
    explicit ScriptedConsent(Script& given) : script(given) {}
    Task<> Update() override { return script.updated.GetTask(); }
    bool NeedsOptions() const override { return true; }
    bool IsGiven() const override { return script.isGiven; }
    Task<> ShowRequiredForm() override {
        script.calls += "form ";
        co_return;
    }
    Task<> ShowOptions() override {
        script.calls += "options ";
        co_return;
    }
};

struct ScriptedAd : Advertisement {
    Script& script;
    explicit ScriptedAd(Script& given) : script(given) {}
    Task<> Show(Action opened) override {
        opened();
        script.calls += "shown ";
        co_await Frame::Delay(1);
    }
};

struct ScriptedAds : AdService {
    Script& script;
    explicit ScriptedAds(Script& given) : script(given) {}
    void SetPersonalizedAds(int consent) override { script.calls += std::to_string(consent) + " "; }
    void SetMetadata(const String& key, bool value) override { script.calls += key.ToStd() + (value ? "+ " : "- "); }
    void SetCcpaStatus(bool consent) override { script.calls += consent ? "ccpa+ " : "ccpa- "; }
    Task<> Initialize() override {
        script.calls += "start ";
        co_return;
    }
    Task<Handle<Advertisement>> Load(String unit) override {
        script.calls += "load " + unit.ToStd() + " ";
        co_return script.hasAds ? New<ScriptedAd>(script) : nullptr;
    }
};

class AdsTest : public testing::Test {
protected:
    Script script;
    std::optional<StartedApp> app;

    void Start(bool isNewPlayer, int height = 800) {
        GetServices() = {New<ScriptedConsent>(script), New<ScriptedAds>(script), "unit"};
        app.emplace(1422, height);
        Settings::Global::IsNewPlayer.Set(isNewPlayer);
        script.updated = {};
        AdSystem::Initialize();
    }
    ~AdsTest() override {
        GetServices() = {};
        AdSystem::Initialize();
        app.reset();
    }
    std::string Take() { return std::exchange(script.calls, ""); }
    // Ends a play, and returns how many seconds the player has to wait before going on.
    double EndPlay() {
        auto task = AdSystem::Prepare()();
        double start = app->device.Time();
        app->device.WaitUntil([&] { return task.IsDone(); });
        return app->device.Time() - start;
    }
};

}  // namespace

TEST_F(AdsTest, NothingIsAskedForBeforeTheUserHasAgreed) {
    Start(false);
    AdSystem::Load();
    Spawn(AdSystem::ShowConsentForm());
    EXPECT_EQ(Take(), "") << "the law of the place is not known yet";
    EXPECT_FALSE(AdSystem::GetPrivacyOptions());
    script.updated.TryComplete();
    app->device.RunFrame();
    AdSystem::Load();
    EXPECT_EQ(Take(), "form 1 gdpr.consent+ privacy.consent+ ccpa+ start load unit ");
    Spawn(AdSystem::ShowConsentForm());
    AdSystem::GetPrivacyOptions()();
    EXPECT_EQ(Take(), "options ");

    script.isGiven = false;
    Start(false);
    script.updated.TryFail(std::make_exception_ptr(ServiceError(3, "Offline")));
    app->device.RunFrame();
    Spawn(AdSystem::ShowConsentForm());
    EXPECT_EQ(Take(), "form start ") << "the networks are told of no consent";
    EXPECT_FALSE(AdSystem::GetPrivacyOptions());
}

TEST_F(AdsTest, TheSettingsLeadToTheUsersChoicesWhereThereAreAny) {
    for (bool isKnown : {false, true}) {
        Start(false, 20000);
        Settings::SettingsSystem::RemoveTip("Settings");
        if (isKnown) script.updated.TryComplete();
        auto router = New<Routing::MainRouter>();
        router->Activate()->Push(Routing::GetScreens().settings);
        app->device.WaitFor("Diagnostic Logs");
        app->device.Advance(1);
        if (isKnown) {
            app->device.TapOn("Manage");
            EXPECT_EQ(Take(), "options ");
        } else {
            EXPECT_THROW(app->device.Find("Privacy"), Error);
        }
        router->RemoveAll();
        app->device.Advance(1);
    }
}

TEST_F(AdsTest, OneComesInFiveMinutesAndNoneToWhoIsNew) {
    for (bool isNew : {false, true}) {
        Start(isNew);
        script.updated.TryComplete();
        std::string shown;
        for (double time : {10, 200, 310}) {
            Frame::SetRealTime([=] { return time; });
            Take();
            EndPlay();
            shown += Take().contains("shown") ? "shown " : "nothing ";
        }
        EXPECT_EQ(shown, isNew ? "nothing nothing shown " : "shown nothing shown ");
    }
}

TEST_F(AdsTest, TheMenuMusicGoesOnAfterOne) {
    Start(false);
    script.updated.TryComplete();
    Device& device = app->device;
    auto isHeard = [&] {
        double now = device.Time();
        return std::ranges::any_of(device.Heard(now - 0.3, now), [](float level) { return level != 0; });
    };
    Audio::MenuMusic::Start(device.Time());
    device.Advance(3);  // the sound with which it begins is over
    device.WaitUntil(isHeard);
    auto end = AdSystem::Prepare()();
    device.WaitUntil([&] { return !isHeard(); });
    EXPECT_FALSE(end.IsDone()) << "it has a sound of its own";
    device.WaitUntil(isHeard);
}

TEST_F(AdsTest, PlayersWaitAFewSecondsAtMost) {
    Start(false);
    script.updated.TryComplete();
    script.hasAds = false;
    EXPECT_NEAR(EndPlay(), 5, 0.1);
    EXPECT_FALSE(Take().contains("shown"));
    GetServices() = {};
    EXPECT_FALSE(AdSystem::Prepare());
}
