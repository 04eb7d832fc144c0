#include "Configurations/EngineFields.h"

#include "Browsing/ItemFields.h"
#include "Fields/ChoiceFields.h"
#include "Fields/NumberFields.h"
#include "Fields/StyleFields.h"
#include "I18n/Routes.h"
#include "Settings/Calibration.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using List = std::vector<Handle<UI::Widget>>;

UI::Widgets MakeItemFields(const ConfiguredItem& configured) {
    const auto& [engine, level, source, route] = configured;
    const auto& texts = I18n::Routes.Server.Configurations.Engine.Items;
    List fields;
    auto add = [&](ItemType kind, const I18n::PlainText& title) {
        auto choice = level ? Configurations::GetLevelSavedItem(*level, kind, *source)
                            : Configurations::GetEngineSavedItem(*engine, kind, *source);
        fields.push_back(New<SavedItemField>(kind)->Title(title)->Value(choice.value)->DefaultValue(choice.defaultValue)
            ->Id(route->id)->Token(route->token)->Client(source)->Router(route->router));
    };
    add(ItemType::Skin, texts.Skin.Title);
    add(ItemType::Background, texts.Background.Title);
    add(ItemType::Effect, texts.Effect.Title);
    add(ItemType::Particle, texts.Particle.Title);
    return fields;
}

UI::Widgets MakeInterfaceFields(const ConfiguredItem& configured, const Core::EngineConfiguration::ConfigurationUI& ui) {
    namespace Stored = Configurations::Engine::UI;
    using namespace Core::UI;
    const auto& texts = I18n::Routes.Server.Configurations.Engine.UI;
    const String& engine = configured.engine->name;
    List fields;
    auto add = [&](auto field, const I18n::DescribedI18n& words) {
        fields.push_back(field->Title(words.Title)->Description(words.Description)->Router(configured.route->router));
    };
    auto addSelect = [&](const I18n::DescribedI18n& words, auto value, auto byDefault, const auto& options) {
        add(New<Fields::SelectField<decltype(byDefault)>>()->Value(value(ui.scope, engine, byDefault))->DefaultValue(byDefault)
            ->Options(options), words);
    };
    using GetVisibility = Ref<Visibility> (*)(const String&, const String&, Visibility);
    using GetAnimation = Ref<Core::UI::Animation> (*)(const String&, const String&, Core::UI::Animation);
    auto addStyle = [&](const I18n::DescribedI18n& words, GetVisibility getVisibility, const Shared<Visibility>& visibility,
                        GetAnimation getAnimation = nullptr, const Shared<Core::UI::Animation>& animation = nullptr) {
        auto field = New<Fields::StyleField>()->Visibility(getVisibility(ui.scope, engine, *visibility))
            ->DefaultVisibility(*visibility);
        if (getAnimation) field->Animation(getAnimation(ui.scope, engine, *animation))->DefaultAnimation(*animation);
        add(field, words);
    };
    addSelect(texts.PrimaryMetric, Stored::PrimaryMetric, ui.primaryMetric, MetricUtils::Options());
    addSelect(texts.SecondaryMetric, Stored::SecondaryMetric, ui.secondaryMetric, MetricUtils::Options());
    addSelect(texts.JudgmentErrorStyle, Stored::JudgmentErrorStyle, ui.judgmentErrorStyle, JudgmentErrorStyleUtils::Options());
    addSelect(texts.JudgmentErrorPlacement, Stored::JudgmentErrorPlacement, ui.judgmentErrorPlacement,
        JudgmentErrorPlacementUtils::Options());
    add(New<Fields::SliderField>()->Value(Stored::JudgmentErrorMin(ui.scope, engine, ui.judgmentErrorMin))
        ->DefaultValue(ui.judgmentErrorMin)->Max(500)->Step(1)->Millisecond(), texts.JudgmentErrorMin);
    addStyle(texts.MenuStyle, Stored::MenuVisibility, ui.menuVisibility);
    addStyle(texts.JudgmentStyle, Stored::JudgmentVisibility, ui.judgmentVisibility, Stored::JudgmentAnimation, ui.judgmentAnimation);
    addStyle(texts.ComboStyle, Stored::ComboVisibility, ui.comboVisibility, Stored::ComboAnimation, ui.comboAnimation);
    addStyle(texts.PrimaryMetricStyle, Stored::PrimaryMetricVisibility, ui.primaryMetricVisibility);
    addStyle(texts.SecondaryMetricStyle, Stored::SecondaryMetricVisibility, ui.secondaryMetricVisibility);
    addStyle(texts.ProgressStyle, Stored::ProgressVisibility, ui.progressVisibility);
    addStyle(texts.TutorialNavigationStyle, Stored::TutorialNavigationVisibility, ui.tutorialNavigationVisibility);
    addStyle(texts.TutorialInstructionStyle, Stored::TutorialInstructionVisibility, ui.tutorialInstructionVisibility);
    return fields;
}

UI::Widgets MakeOffsetFields(const ConfiguredItem& configured) {
    const auto& [engine, level, source, route] = configured;
    const auto& texts = I18n::Routes.Server.Configurations;
    const auto& deviceTexts = I18n::Routes.Settings.Offsets;
    List fields;
    auto add = [&](const Handle<Fields::SliderField>& field, const I18n::DescribedI18n& words, const Ref<float>& value, bool isAdvanced) {
        fields.push_back(field->Title(words.Title)->Description(words.Description)->Value(value)->DefaultValue(0.0f)
            ->IsAdvanced(isAdvanced)->Router(route->router));
    };
    auto makeSlider = [] { return New<Fields::SliderField>()->Min(-500)->Max(500)->Step(1)->Millisecond(); };
    if (level) {
        auto levelOffset = Configurations::Level::AudioOffset(*level);
        add(makeSlider(), texts.Level.Offsets.LevelAudioOffset, levelOffset, false);
        auto sourceVl = source->GetVL();
        if (sourceVl || !level->source.IsNullOrEmpty()) {  // a level of a package may have no source
            auto offset = Configurations::Server::AudioOffset(level->source, sourceVl ? *sourceVl : Core::VL());
            add(makeSlider(), texts.Level.Offsets.ServerAudioOffset, offset, false);
        }
    }
    add(New<Fields::DeviceOffsetField>()->Calibrate(CalibrateAudio), deviceTexts.DeviceAudioOffset,
        Settings::Offsets::DeviceAudioOffset, false);
    add(makeSlider(), texts.Engine.Offsets.EngineInputOffset, Configurations::Engine::InputOffset(engine->name), true);
    add(New<Fields::DeviceOffsetField>()->Calibrate(CalibrateInput), deviceTexts.DeviceInputOffset,
        Settings::Offsets::DeviceInputOffset, true);
    return fields;
}

}  // namespace Vantrel::Routes
