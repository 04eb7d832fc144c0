// Shows the user what went wrong in a call to a server, on the screen that made the call; routers implement this. A message
// is made when its popup opens, and follows the language while it is open. While the router is not active, nothing is shown,
// and every question is answered with false at once.
//
// When a popup's token is cancelled, the popup closes, and whoever waits for the answer is cancelled as well.
#pragma once
#include "Reactivity/MakeText.h"
#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Web {

class PopupHost : public Owner {
public:
    virtual bool IsActive() const = 0;
    // Whether the user sees this router's screen, and will see a popup on it.
    virtual bool HasScreen() const { return IsActive(); }
    // True for Retry, false for Cancel.
    virtual Task<bool> ShowErrorRetry(MakeText message, CancellationToken token = {}) = 0;
    virtual Task<> ShowErrorCancel(MakeText message, CancellationToken token = {}) = 0;
    // A short notice that disappears by itself.
    virtual void ShowSuccess(MakeText title) = 0;
    // Offers to open the account's screens, and ends when the user has left them.
    virtual Task<> ShowAccountError(MakeText message, CancellationToken token = {}) = 0;
    virtual Task<bool> ShowConfirmation(MakeText message, CancellationToken token = {}) = 0;
    // Called when the user has been told of a failure, and has not chosen to retry.
    virtual void GiveUp(const std::exception_ptr&) {}
};

// What a screen passes to every call of a client. All but the token may be absent.
struct RequestConfig {
    Ref<String> loading;  // the text shown while the call runs
    Ref<float> progress;  // from 0 to 1
    CancellationToken token;
    Handle<PopupHost> router;
};

}  // namespace Vantrel::Web
