// How an engine is set up for a user: which skin and other items it is played with, how its display looks, and how much earlier or
// later one wants to hear and touch.
#pragma once
#include "Core/EngineConfiguration.h"
#include "Core/Items.h"
#include "Routing/Route.h"
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

// What is set up: an engine, or one of its levels.
struct Configured {
    Shared<Core::EngineItem> engine;
    Shared<Core::LevelItem> level;  // null for the engine itself
    Source source;
    Routing::Route* route;  // the screen that the fields are on
};
UI::Widgets MakeItemFields(const Configured& configured);
UI::Widgets MakeInterfaceFields(const Configured& configured, const Core::EngineConfiguration::ConfigurationUI& ui);
UI::Widgets MakeOffsetFields(const Configured& configured);

}  // namespace Vantrel::Routes
