// The popups that screens use. They are shown only while the router is active; otherwise the task ends at once, with the
// answer that changes nothing: 0 or false. If the token is cancelled, the popup closes and the task is cancelled.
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
// Offers to open the account's screens, on a router of their own. The task ends when the user has left them.
Task<> ShowAccountError(Handle<Router> router, MakeText message, CancellationToken token = {});
// For an address that no other program opens: offers to copy it. Waits until a run has ended.
Task<> ShowOpenError(String address);
// True for Confirm.
Task<bool> ShowConfirmation(Handle<Router> router, MakeText message, CancellationToken token = {});

// Closes all open popups as the back key does, one after another.
Task<> CancelAll();
// Waits until the user has closed all popups.
Task<> WaitForAll(CancellationToken token);

// A short banner that fades by itself.
void ShowSuccess(Handle<Router> router, MakeText title);
void ShowHelp(Handle<Router> router, MakeText message);
// Tips are shown once for each key.
void ShowTip(Handle<Router> router, String key, MakeText message);
Task<bool> ShowOptionalTip(Handle<Router> router, String key, MakeText message, CancellationToken token = {});

}  // namespace Vantrel::UI::Popup
