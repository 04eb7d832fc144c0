// What links open: those that the program is called with, those in texts, and those that the user types or scans.
#pragma once
#include "DeepLink/DeepLinkHandlers.h"
#include "Routing/Steps.h"
#include "UI/Widget.h"

namespace Vantrel::Routes {

// Registers what each kind of link opens.
void ConnectLinks();

// The card of the item that the link leads to. A tap opens the item.
Handle<UI::Widget> MakeLinkCard(
    const DeepLink::ItemDetailsDeepLinkHandler& link, const Handle<Routing::Router>& router, const CancellationToken& token);

// The screen where the user types or scans a link.
Handle<Routing::Route> Link();
// Reports the text of the first code that the camera sees.
Handle<Routing::StepRoute<String>> ScanCode();

}  // namespace Vantrel::Routes
