// What the pause screens of all runs offer to developers.
#pragma once
#include "Routing/Router.h"
#include "Systems/DebugSystem.h"
#include "UI/Widget.h"

namespace Vantrel::Runtimes::DebugRouteUtils {

// Saves what was measured where the user wants it. The token is the screen's; the system must outlive the widget.
Handle<UI::Widget> CreatePerformanceDataRow(
    Handle<Routing::Router> router, CancellationToken token, const DebugSystem& debug);

}  // namespace Vantrel::Runtimes::DebugRouteUtils
