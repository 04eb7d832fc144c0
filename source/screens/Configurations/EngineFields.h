// The user's settings for an engine: the skin and other items that it is played with, the look of its display, and the
// offsets for sound and touch.
#pragma once
#include "Core/EngineConfiguration.h"
#include "Core/Items.h"
#include "Routing/Route.h"
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

// What is set up: an engine, or one of its levels.
struct ConfiguredItem {
    Shared<Core::EngineItem> engine;
    Shared<Core::LevelItem> level;  // null for the engine itself
    Source source;
    Routing::Route* route;  // the screen that the fields are on
};
UI::Widgets MakeItemFields(const ConfiguredItem& configured);
UI::Widgets MakeInterfaceFields(const ConfiguredItem& configured, const Core::EngineConfiguration::ConfigurationUI& ui);
UI::Widgets MakeOffsetFields(const ConfiguredItem& configured);

}  // namespace Vantrel::Routes
