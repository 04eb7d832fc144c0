// What links open: those that the program is called with, those in texts, and those that the user types or holds before the
// camera.
#pragma once
#include "DeepLink/DeepLinkHandlers.h"
#include "Routing/Steps.h"
#include "UI/Widget.h"

namespace Vantrel::Routes {

// From then on links open their screens.
void ConnectLinks();

// Of the item that the link leads to. A tap opens the item.
Handle<UI::Widget> MakeLinkCard(
    const DeepLink::ItemDetailsDeepLinkHandler& link, const Handle<Routing::Router>& router, const CancellationToken& token);

// Where the user gives one.
Handle<Routing::Route> Link();
// Reports what the first code says that the camera sees.
Handle<Routing::StepRoute<String>> ScanCode();

}  // namespace Vantrel::Routes
