// What the pause screens of all runs offer to developers.
#pragma once
#include "Routing/Router.h"
#include "Systems/DebugSystem.h"
#include "UI/Widget.h"

namespace Vantrel::Runtimes::DebugRouteUtils {

// A row with a button that saves the performance data where the user wants it. The token is that of the screen; the system
// must outlive the widget.
Handle<UI::Widget> CreatePerformanceDataRow(
    Handle<Routing::Router> router, CancellationToken token, const DebugSystem& debug);

}  // namespace Vantrel::Runtimes::DebugRouteUtils
