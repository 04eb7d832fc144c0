// What the user has chosen for one engine, level, server or background. Each value is a file of its own, read when it is
// asked for and written when it is set; two values of one file do not know of each other.
//
//     Ref<float> offset = Configurations::Level::AudioOffset(level->name);
//
// Engines and backgrounds may name a scope: then all that name the same one share the value. An empty scope stands for none.
#pragma once
#include "Clients/ServerClient.h"
#include "Core/Items.h"
#include "Core/Localization.h"
#include "Core/UI/Animation.h"

namespace Vantrel::Configurations {

// A text as one piece of a path, whatever it holds.
String Escape(const String& name);

// Whether two items are the same by their files.
bool CompareResources(const Core::IItem& a, const Core::IItem& b);

// An item that is used in the place of the default one, and that default.
struct ItemChoice {
    Ref<Core::SavedItem> value;
    Core::SavedItem defaultValue;
};
// `type` is a skin, background, effect or particle. On servers, a choice ends when the default that it replaces is another.
ItemChoice GetEngineSavedItem(const Core::EngineItem& engine, Core::ItemType type, const Clients::ServerClient& client);
// Levels that use their engine's own item share the engine's choice.
ItemChoice GetLevelSavedItem(const Core::LevelItem& level, Core::ItemType type, const Clients::ServerClient& client);

namespace Engine {

Ref<float> InputOffset(const String& name);  // in milliseconds, as all offsets

// T is bool, int or float. Without a scope, options are kept for each level.
template <class T> Ref<T> Option(const String& scope, const String& key, T defaultValue);
template <class T> Ref<T> Option(const String& scope, const String& level, const String& key, T defaultValue);

// How the display looks during a play. The engine brings the defaults, and the scope.
namespace UI {
template <class T> Ref<T> Create(const String& scope, const String& engine, const char* key, T defaultValue);

#define UI_VALUE(Type, Name)                                                                         \
    inline Ref<Core::UI::Type> Name(const String& scope, const String& engine, Core::UI::Type value) { \
        return Create(scope, engine, #Name, std::move(value));                                       \
    }
UI_VALUE(Metric, PrimaryMetric)
UI_VALUE(Metric, SecondaryMetric)
UI_VALUE(JudgmentErrorStyle, JudgmentErrorStyle)
UI_VALUE(JudgmentErrorPlacement, JudgmentErrorPlacement)
UI_VALUE(Visibility, MenuVisibility)
UI_VALUE(Visibility, JudgmentVisibility)
UI_VALUE(Visibility, ComboVisibility)
UI_VALUE(Visibility, PrimaryMetricVisibility)
UI_VALUE(Visibility, SecondaryMetricVisibility)
UI_VALUE(Visibility, ProgressVisibility)
UI_VALUE(Visibility, TutorialNavigationVisibility)
UI_VALUE(Visibility, TutorialInstructionVisibility)
UI_VALUE(Animation, JudgmentAnimation)
UI_VALUE(Animation, ComboAnimation)
#undef UI_VALUE
inline Ref<float> JudgmentErrorMin(const String& scope, const String& engine, float value) {
    return Create(scope, engine, "JudgmentErrorMin", value);
}
}  // namespace UI

}  // namespace Engine

namespace Level {
Ref<float> AudioOffset(const String& name);
}

namespace Server {
// Null: the languages of the settings.
Ref<Shared<Core::AvailableLocalization>> Localization(const Core::VL& vl);
Ref<Shared<Core::AvailableLocalization>> FallbackLocalization(const Core::VL& vl);
// Whether the user has been asked for automatic login, and wants it.
Ref<bool> AskAutoLogin(const Core::VL& vl);
Ref<bool> AutoLogin(const Core::VL& vl);
// What is sent with every request, by its key.
Ref<OrderedMap<String, String>> Options(const Core::VL& vl);
// Of the server that an item came from; of the fallback for one that came from none.
Ref<float> AudioOffset(const String& source, const Core::VL& fallback);
}

namespace Background {
Ref<float> Blur(const String& scope, const String& background, float defaultValue);
Ref<String> Mask(const String& scope, const String& background, const String& defaultValue);  // a colour
}

}  // namespace Vantrel::Configurations
