// What a player can choose before a level starts, and how an engine arranges the display during the play.
#pragma once
#include "Core/UI/Animation.h"
#include "Json/Record.h"

namespace Vantrel::Core {

struct EngineConfiguration {
    struct OptionCategory {
        RECORD(OptionCategory,
            (String, name, Optional),
            (String, title, Optional))
    };

    struct Option {
        RECORD_WITH_KINDS(Option,
            (String, name, Needed),
            (String, category, Optional),
            (String, title, Optional),
            (String, description, Optional),
            (bool, standard, Optional),  // replays are tagged with its changes; in a room, it is the same for all players
            (bool, advanced, Optional),
            (String, scope, Optional),   // engines that name the same one share the player's choice
            (float, def, Needed))
        const String& Title() const { return title.IsNull() ? name : title; }
    };
    struct SliderOption : Option {
        RECORD_KIND(SliderOption,
            (float, min, Needed),
            (float, max, Needed),
            (float, step, Needed),
            (String, unit, Optional))
        float SliderDef() const { return def; }
    };
    struct ToggleOption : Option {
        RECORD_KIND(ToggleOption)
        bool ToggleDef() const { return def != 0; }
    };
    struct SelectOption : Option {
        RECORD_KIND(SelectOption, (Array<String>, values, Needed))
        int32_t SelectDef() const;  // may lie outside the values
    };

    // The player can change each of these.
    struct ConfigurationUI {
        RECORD(ConfigurationUI,
            (String, scope, Optional),
            (UI::Metric, primaryMetric, Needed),
            (UI::Metric, secondaryMetric, Needed),
            (UI::JudgmentErrorStyle, judgmentErrorStyle, Needed),
            (UI::JudgmentErrorPlacement, judgmentErrorPlacement, Needed),
            (float, judgmentErrorMin, Needed),  // in milliseconds
            (Shared<UI::Visibility>, menuVisibility, Needed),
            (Shared<UI::Visibility>, judgmentVisibility, Needed),
            (Shared<UI::Visibility>, comboVisibility, Needed),
            (Shared<UI::Visibility>, primaryMetricVisibility, Needed),
            (Shared<UI::Visibility>, secondaryMetricVisibility, Needed),
            (Shared<UI::Visibility>, progressVisibility, Needed),
            (Shared<UI::Visibility>, tutorialNavigationVisibility, Needed),
            (Shared<UI::Visibility>, tutorialInstructionVisibility, Needed),
            (Shared<UI::Animation>, judgmentAnimation, Needed),
            (Shared<UI::Animation>, comboAnimation, Needed))
    };

    RECORD(EngineConfiguration,
        (Array<Shared<OptionCategory>>, optionCategories, Optional),
        (Array<Shared<Option>>, options, Needed),
        (Shared<ConfigurationUI>, ui, Needed),
        (Array<String>, replayFallbackOptionNames, Optional))  // for replays that do not name their options

    String GetValidationResult() const;
};

}  // namespace Vantrel::Core
