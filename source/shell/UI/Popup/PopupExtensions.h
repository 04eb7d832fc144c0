// The popups that screens use. Each is shown only while the router is active; otherwise nothing is shown, and the answer is
// the one that does least: 0, false, or just the end. One that gets a token goes with it, and whoever asked is cancelled.
#pragma once
#include "Routing/Router.h"
#include "UI/Popup/Popup.h"

namespace Vantrel::UI::Popup {

using Routing::Router;

Handle<Common::ImgLblBtn> MakeOk();
Task<int> ShowInfo(Handle<Router> router, MakeText title, MakeText message, Buttons buttons, CancellationToken token = {});
Task<int> ShowError(Handle<Router> router, MakeText message, Buttons buttons, CancellationToken token = {});
// True for Retry.
Task<bool> ShowErrorRetry(Handle<Router> router, MakeText message, CancellationToken token = {});
Task<> ShowErrorCancel(Handle<Router> router, MakeText message, CancellationToken token = {});
Task<> ShowErrorCancel(MakeText message);  // for a run, which has the screen without a router
// Offers the account's screens, on a router of their own, and ends when the user has left them.
Task<> ShowAccountError(Handle<Router> router, MakeText message, CancellationToken token = {});
// Where no other program opens the address, the user may do so by hand. That can wait until a run has ended.
Task<> ShowOpenError(String address);
// True for Confirm.
Task<bool> ShowConfirmation(Handle<Router> router, MakeText message, CancellationToken token = {});

// Closes all that are shown as the back key does, one after another.
Task<> CancelAll();
// Ends when the player has closed all.
Task<> WaitForAll(CancellationToken token);

// A short banner that fades by itself.
void ShowSuccess(Handle<Router> router, MakeText title);
void ShowHelp(Handle<Router> router, MakeText message);
// Tips are shown once for each key.
void ShowTip(Handle<Router> router, String key, MakeText message);
Task<bool> ShowOptionalTip(Handle<Router> router, String key, MakeText message, CancellationToken token = {});

}  // namespace Vantrel::UI::Popup
