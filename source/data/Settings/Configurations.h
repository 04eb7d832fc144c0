// The user's choices for one engine, level, server or background. Each value has a file of its own, which is read when the
// value is requested and written when it is set. Two values of the same file do not follow each other.
//
//     Ref<float> offset = Configurations::Level::AudioOffset(*level);
//
// Engines and backgrounds may name a scope; all that name the same one share their values. An empty scope means none.
#pragma once
#include "Clients/ServerClient.h"
#include "Core/Items.h"
#include "Core/Localization.h"
#include "Core/UI/Animation.h"

namespace Vantrel::Configurations {

// Escapes any text, so that it can be one part of a path.
String Escape(const String& name);

// Whether two items have the same files.
bool CompareResources(const Core::IItem& a, const Core::IItem& b);

// The item that the user has chosen in place of the default one, and that default.
struct ItemChoice {
    Ref<Core::SavedItem> value;
    Core::SavedItem defaultValue;
};
// `type` is a skin, background, effect or particle. A choice goes by the engine's name alone, since several servers may
// offer the same engine. On servers, it no longer counts once the default has changed.
ItemChoice GetEngineSavedItem(const Core::EngineItem& engine, Core::ItemType type, const Clients::ServerClient& client);
// Levels that use their engine's own item share the engine's choice.
ItemChoice GetLevelSavedItem(const Core::LevelItem& level, Core::ItemType type, const Clients::ServerClient& client);

namespace Engine {

Ref<float> InputOffset(const String& name);  // in milliseconds, as all offsets

// T is bool, int or float. Without a scope, options are kept for each level.
template <class T> Ref<T> Option(const String& scope, const String& key, T defaultValue);
template <class T> Ref<T> Option(const String& scope, const Core::LevelItem& level, const String& key, T defaultValue);

// The look of the display during a play. The engine determines the defaults and the scope.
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
Ref<float> AudioOffset(const Core::LevelItem& level);
}

namespace Server {
// Null means the language from the settings.
Ref<Shared<Core::AvailableLocalization>> Localization(const Core::VL& vl);
Ref<Shared<Core::AvailableLocalization>> FallbackLocalization(const Core::VL& vl);
// Whether the user has been asked about automatic sign-in, and whether they want it.
Ref<bool> AskAutoLogin(const Core::VL& vl);
Ref<bool> AutoLogin(const Core::VL& vl);
// The server's own options, by key, which are sent with every request.
Ref<OrderedMap<String, String>> Options(const Core::VL& vl);
// The offset for `source`, the server that an item came from, or for `fallback` if it came from none.
Ref<float> AudioOffset(const String& source, const Core::VL& fallback);
}

namespace Background {
Ref<float> Blur(const String& scope, const String& background, float defaultValue);
Ref<String> Mask(const String& scope, const String& background, const String& defaultValue);  // a colour
}

}  // namespace Vantrel::Configurations
