#include "Settings/SettingsPage.h"

#include "Ads/AdSystem.h"
#include "Assets/Assets.h"
#include "Assets/Screen.h"
#include "Fields/ChoiceFields.h"
#include "Fields/NumberFields.h"
#include "Fields/StyleFields.h"
#include "Fields/TextFields.h"
#include "Home/Home.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Routing/Steps.h"
#include "Servers/CollectionField.h"
#include "Settings/Calibration.h"
#include "Settings/Maintenance.h"
#include "Settings/Pickers.h"
#include "Settings/Settings.h"
#include "UI/Popup/PopupExtensions.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using namespace UI::Common::Fields;
namespace Stored = Vantrel::Settings;

// The parameters that the templates for replays can contain.
const Array<String> TemplateShortcuts{"{Title}", "{Artists}", "{Author}", "{Rating}", "{Name}", "{Grade}", "{ArcScore}", "{ArcScore%}",
    "{AccScore}", "{AccScore%}", "{Combo}", "{Combo%}", "{Perfect}", "{Perfect%}", "{Great}", "{Great%}", "{Good}", "{Good%}", "{Miss}",
    "{Miss%}", "{Time}", "{Options}"};

// A word or sign of the running game, as a preview of the edited colours.
struct Sample {
    const Asset<Handle<Draw::Texture>>&foreground, &thin, &normal;
    Vector2 size;
    Rect part{0, 0, 1, 1};
};
Sample JudgmentSample(int band) {
    return {Assets::JudgmentForeground, Assets::JudgmentBackgroundThin, Assets::JudgmentBackgroundNormal, {700, 100},
        {0, static_cast<float>(band) / 4, 1, 0.25f}};
}
const Sample ErrorSample{Assets::ErrorForeground, Assets::ErrorBackgroundThin, Assets::ErrorBackgroundNormal, {200, 200}};
const Sample ComboSample{Assets::ComboForeground, Assets::ComboBackgroundThin, Assets::ComboBackgroundNormal, {500, 100}};

struct SettingsRoute : Routing::Route {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Settings; }
    Dep<String> MenuTitle() override { return I18n::Routes.Settings.Title; }

    Task<Routing::RouteContent> Setup() override {
        const auto& texts = I18n::Routes.Settings;
        OnMounted([this] { UI::Popup::ShowTip(router, "Settings", [] { return I18n::Routes.Settings.Tip.Message; }); });
        co_return Sections({
            {Assets::Graphics.Get(), texts.Graphics.Title, MakeGraphics()},
            {Assets::Audio.Get(), texts.Audio.Title, MakeAudio()},
            {Assets::Play.Get(), texts.Gameplay.Title, MakeGameplay()},
            {Assets::UI.Get(), texts.UI.Title, MakeInterface()},
            {Assets::Offsets.Get(), texts.Offsets.Title, MakeOffsets()},
            {Assets::Repository.Get(), texts.Repository.Title, MakeRepository()},
            {Assets::Cache.Get(), texts.Cache.Title, MakeCache()},
            MakePrivacy(),
            {Assets::Developer.Get(), texts.Developer.Title, MakeDeveloper()},
        });
    }

    // ---- Rows ----

    template <class Row> Handle<Row> Make(const auto& texts) const {
        return New<Row>()->Title(texts.Title)->Description(texts.Description)->Router(router);
    }
    template <class Row> auto Make(const auto& texts, const auto& setting) const { return Make<Row>(texts)->Setting(setting); }

    template <class T> Handle<SelectField<T>> MakeSelect(const auto& texts, const Stored::Setting<T>& setting, const Options<T>& options) const {
        return Make<SelectField<T>>(texts, setting)->Options(options);
    }
    Handle<SliderField> MakeVolume(const auto& texts, const Stored::Setting<float>& setting) const {
        return Make<SliderField>(texts, setting)->Max(1)->Step(0.05f)->Percentage();
    }
    Handle<CollectionField> MakeCollection(const auto& texts, const Ref<String>& setting, const I18n::DescribedI18n& question) const {
        return Make<CollectionField>(texts)->Value(setting)->Texts(question)->Id(id)->Token(token);
    }
    template <class Row> Handle<Row> MakeTemplate(const auto& texts, const Stored::Setting<String>& setting, int limit) const {
        return Make<Row>(texts, setting)->Placeholder(texts.Placeholder)->CharacterLimit(limit)->Shortcuts(TemplateShortcuts);
    }
    Handle<ColorsField> MakeColors(const auto& texts, const Stored::UI::ColorPair& colors, const Sample& sample) const {
        auto getBackground = [sample] {
            return Computed(Stored::UI::ThinJudgmentComboOutline, [sample](bool isThin) { return (isThin ? sample.thin : sample.normal).Get(); });
        };
        return Make<ColorsField>(texts)->Colors({
            .value = {colors.foreground, colors.background},
            .defaultValue = {Stored::UI::DefaultForeground, Stored::UI::DefaultBackground},
            .foregroundTexture = [sample] { return sample.foreground.Get(); },
            .backgroundTexture = getBackground,
            .uv = sample.part,
            .size = sample.size,
        });
    }
    Handle<StyleField> MakeStyle(const auto& texts, const Stored::Setting<Core::UI::Visibility>& setting) const {
        return Make<StyleField>(texts)->Visibility(setting)->DefaultVisibility(setting.Default().Get());
    }
    static Handle<ImgLblBtn> MakeManage(Dep<String> title, Action open) {
        return MakeButton(Assets::Manage, std::move(title), std::move(open));
    }
    Action OpenAction(Handle<Routing::Route> (*make)()) const {
        return [router = router, make] { router->Push(make); };
    }

    // ---- Sections ----

    UI::Widgets MakeGraphics() const {
        using namespace Stored::Graphics;
        const auto& texts = I18n::Routes.Settings.Graphics;
        Options<float> rates{{0, texts.TargetFps.Default}};
        for (float rate : Screen::RefreshRates()) rates.Set(rate, ToText(rate));
        if (float chosen = TargetFps.Get(); !rates.Has(chosen)) rates.Set(chosen, ToText(chosen));  // set on another display
        const auto& notches = texts.IgnoreNotch.Options;
        return {
            MakeSelect(texts.TargetFps, TargetFps, rates),
            MakeSelect(texts.RenderMode, RenderMode, Stored::RenderModeUtils::Options()),
            Make<SliderField>(texts.RenderScale, RenderScale)->Min(0.25f)->Max(2)->Step(0.25f)->Percentage()->IsAdvanced(true),
            Make<ToggleField>(texts.AntiAliasing, AntiAliasing)->IsAdvanced(true),
            Make<ToggleField>(texts.GpuParticleSystem, GpuParticleSystem)->IsAdvanced(true),
            Make<MultiField>(texts.IgnoreNotch, IgnoreNotch)->Options({notches.Horizontal, notches.Vertical}),
        };
    }

    UI::Widgets MakeAudio() const {
        using namespace Stored::Audio;
        const auto& texts = I18n::Routes.Settings.Audio;
        const auto& previews = texts.PreviewBgm.Options;
        return {
            MakeVolume(texts.BgmVolume, BgmVolume),
            MakeVolume(texts.SfxVolume, SfxVolume),
            MakeVolume(texts.UIBgmVolume, UIBgmVolume),
            MakeVolume(texts.UISfxVolume, UISfxVolume),
            Make<ToggleField>(texts.AlwaysDecodeLevelBgm, AlwaysDecodeLevelBgm)->IsAdvanced(true),
            Make<MultiField>(texts.PreviewBgm, PreviewBgm)
                ->Options({previews.List, previews.Details, previews.Result, previews.Multiplayer}),
            MakeSelect(texts.LevelBgmQuality, LevelBgmQuality, Stored::LevelBgmQualityUtils::Options()),
            MakeSelect(texts.PreviewBgmQuality, PreviewBgmQuality, Stored::PreviewBgmQualityUtils::Options()),
        };
    }

    UI::Widgets MakeGameplay() const {
        using namespace Stored::Gameplay;
        const auto& texts = I18n::Routes.Settings.Gameplay;
        constexpr int LineLimit = 128, TextLimit = 4096;
        return {
            Make<SliderField>(texts.UnpauseDelay, UnpauseDelay)->Min(1)->Max(3)->Step(0.1f)->Second(),
            MakeCollection(texts.FavoriteCollection, FavoriteCollection, I18n::Routes.Selects.ToSave),
            MakeSelect(I18n::Common.AutoExit, AutoExit, Core::AutoExitUtils::Options()),
            Make<ToggleField>(texts.MultiplayerPreload, MultiplayerPreload),
            MakeTemplate<TxtInputField>(texts.ReplayTitleTemplate, ReplayTitleTemplate, LineLimit)->Icon(Assets::Replay.Get()),
            MakeTemplate<TxtInputField>(texts.ReplaySubtitleTemplate, ReplaySubtitleTemplate, LineLimit)->Icon(Assets::Replay.Get()),
            MakeTemplate<TxtAreaField>(texts.ReplayDescriptionTemplate, ReplayDescriptionTemplate, TextLimit),
            MakeCollection(texts.ReplayCollection, ReplayCollection, I18n::Routes.Selects.ToCreate.Replay),
            Make<ToggleField>(texts.AutoSubmitReplay, AutoSubmitReplay),
            Make<ToggleField>(texts.AutoDeleteSubmittedReplay, AutoDeleteSubmittedReplay),
            Make<ToggleField>(texts.ShowReplayTouches, ShowReplayTouches),
            Make<ToggleField>(texts.OverwriteReplayOptions, OverwriteReplayOptions),
            Make<ToggleField>(texts.TouchAbnormalityDetection, TouchAbnormalityDetection),
        };
    }

    UI::Widgets MakeInterface() const {
        using namespace Stored::UI;
        const auto& texts = I18n::Routes.Settings.UI;
        auto theme = Computed({Theme::ThemeSystem::CurrentTheme(), I18n::Update()},
            [] { return Theme::ThemeSystem::CurrentTheme().Get()->title.Value(); });
        auto selectTheme = New<ImgLblBtn>()->Icon(Assets::Theme.Get())->Title(I18n::Common.Select)
            ->OnClick([router = router] { router->Push(SelectTheme); });
        return {
            Make<LocalizationField>(texts.Localization)->Value(Localization)->OnClick([this] { ChooseLanguage(); }),
            Make<LocalizationField>(texts.FallbackLocalization)->Value(FallbackLocalization)->OnClick([this] { ChooseFallback(); }),
            Make<BtnField>(texts.Theme)->Value(theme)->Btns({selectTheme}),
            Make<SliderField>(texts.Scale, Scale)->Min(0.75f)->Max(1.25f)->Step(0.05f)->Percentage(),
            MakeColors(texts.PerfectJudgmentColors, PerfectJudgmentColors, JudgmentSample(3)),
            MakeColors(texts.GreatJudgmentColors, GreatJudgmentColors, JudgmentSample(2)),
            MakeColors(texts.GoodJudgmentColors, GoodJudgmentColors, JudgmentSample(1)),
            MakeColors(texts.MissJudgmentColors, MissJudgmentColors, JudgmentSample(0)),
            MakeColors(texts.PositiveJudgmentErrorColors, PositiveJudgmentErrorColors, ErrorSample),
            MakeColors(texts.NegativeJudgmentErrorColors, NegativeJudgmentErrorColors, ErrorSample),
            MakeColors(texts.AllPerfectComboColors, AllPerfectComboColors, ComboSample),
            MakeColors(texts.FullComboComboColors, FullComboComboColors, ComboSample),
            MakeColors(texts.PassComboColors, PassComboColors, ComboSample),
            MakeColors(texts.FailComboColors, FailComboColors, ComboSample),
            Make<ToggleField>(texts.ThinJudgmentComboOutline, ThinJudgmentComboOutline),
            Make<ToggleField>(texts.BoldComboNumber, BoldComboNumber),
            Make<ToggleField>(texts.ShowZeroCombo, ShowZeroCombo),
            Make<ToggleField>(texts.MetricAnimation, MetricAnimation),
            MakeStyle(texts.TouchStyle, TouchVisibility),
        };
    }
    // The screen itself stores the choice and translates all texts.
    void ChooseLanguage() const { Routing::StepChain(router).Step(SelectUILocalization).CompleteAndBackTo(id); }
    void ChooseFallback() const {
        Routing::StepResult<Language> chosen;
        Routing::StepChain(router).Step(SelectLocalization, chosen).CompleteAndBackTo(id, [chosen] {
            if (!chosen.Value()) return;
            Stored::UI::FallbackLocalization.Set(*chosen.Value());
            I18n::NotifyUpdate();
        });
    }

    UI::Widgets MakeOffsets() const {
        using namespace Stored::Offsets;
        const auto& texts = I18n::Routes.Settings.Offsets;
        Options<int> devices;
        for (int i = 0; i < 3; ++i) devices.Set(i, texts.Device.Option(Dep<String>(ToText(i + 1))));
        return {
            MakeSelect(texts.Device, DeviceIndex, devices),
            Make<DeviceOffsetField>(texts.DeviceAudioOffset)->Value(DeviceAudioOffset)->Calibrate(CalibrateAudio),
            Make<DeviceOffsetField>(texts.DeviceInputOffset)->Value(DeviceInputOffset)->Calibrate(CalibrateInput)->IsAdvanced(true),
        };
    }

    UI::Widgets MakeRepository() const {
        const auto& texts = I18n::Routes.Settings.Repository;
        const auto& sizes = texts.AutoClean.Options;
        Options<int> megabytes{{100, sizes.OneHundredMB}, {500, sizes.FiveHundredMB}, {1024, sizes.OneGB}, {5 * 1024, sizes.FiveGB},
            {10 * 1024, sizes.TenGB}};
        return {
            MakeSelect(texts.AutoClean, Stored::Repository::AutoCleanSize, megabytes),
            MakeManage(texts.Manage, OpenAction(ManageRepository)),
        };
    }

    UI::Widgets MakeCache() const {
        const auto& texts = I18n::Routes.Settings.Cache;
        return {
            Make<ToggleField>(texts.AlwaysRevalidate, Stored::Cache::AlwaysRevalidate)->IsAdvanced(true),
            MakeManage(texts.Manage, OpenAction(ManageCache)),
        };
    }

    // Only shown where the law gives users such a choice.
    static Routing::RouteSection MakePrivacy() {
        Action open = Ads::AdSystem::GetPrivacyOptions();
        if (!open) return {};
        const auto& texts = I18n::Routes.Settings.Privacy;
        return {Assets::Privacy.Get(), texts.Title, {MakeManage(texts.Manage, open)}};
    }

    UI::Widgets MakeDeveloper() const {
        using namespace Stored::Developer;
        const auto& texts = I18n::Routes.Settings.Developer;
        auto view = MakeButton(Assets::View, I18n::Common.View, OpenAction(DiagnosticLogs));
        return {
            Make<ToggleField>(texts.ShowFps, ShowFps),
            MakeStyle(texts.FpsStyle, FpsVisibility),
            Make<ToggleField>(texts.ShowTouches, ShowTouches),
            Make<ToggleField>(texts.DebugMode, DebugMode)->IsAdvanced(true),
            Make<ToggleField>(texts.RecordPerformanceData)->Value(RecordPerformanceData)->IsAdvanced(true),
            MakeStyle(texts.DebugLogStyle, DebugLogVisibility),
            Make<BtnField>(texts.DiagnosticLogs)->Btns({view}),
        };
    }
};

}  // namespace

Handle<Routing::Route> SettingsPage() { return New<SettingsRoute>(); }

}  // namespace Vantrel::Routes
