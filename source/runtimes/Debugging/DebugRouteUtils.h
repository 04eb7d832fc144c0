// What the pause screens of all runs offer to developers.
#pragma once
#include "Routing/Router.h"
#include "Systems/DebugSystem.h"
#include "UI/Widget.h"

namespace Vantrel::Runtimes::DebugRouteUtils {

// Saves what was measured where the user wants it. The system must outlive the widget.
Handle<UI::Widget> CreatePerformanceDataRow(Handle<Routing::Router> router, const DebugSystem& debug);

}  // namespace Vantrel::Runtimes::DebugRouteUtils
