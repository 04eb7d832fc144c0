// Where a call to a server shows the user what went wrong: the router of the screen that made the call. A message is made
// when its popup opens, so that it follows the language while it is open. When the router is not active, nothing is shown
// and the answer comes at once: false.
//
// A popup that gets a token goes with it, and whoever waits for the answer is cancelled.
#pragma once
#include "Reactivity/MakeText.h"
#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Web {

class PopupHost : public Owner {
public:
    virtual bool IsActive() const = 0;
    // Whether the user sees its screen, and so whatever is asked.
    virtual bool HasScreen() const { return IsActive(); }
    // True for Retry, false for Cancel.
    virtual Task<bool> ShowErrorRetry(MakeText message, CancellationToken token = {}) = 0;
    virtual Task<> ShowErrorCancel(MakeText message, CancellationToken token = {}) = 0;
    // A short notice that goes by itself.
    virtual void ShowSuccess(MakeText title) = 0;
    // Offers the account's screens, and ends when the user has left them.
    virtual Task<> ShowAccountError(MakeText message, CancellationToken token = {}) = 0;
    virtual Task<bool> ShowConfirmation(MakeText message, CancellationToken token = {}) = 0;
    // The user has been asked about this failure, or told of it, and leaves it at that.
    virtual void GiveUp(const std::exception_ptr&) {}
};

// What every call of a client takes from the screen that makes it. All but the token may be absent.
struct RequestConfig {
    Ref<String> loading;  // the text shown while the call runs
    Ref<float> progress;  // from 0 to 1
    CancellationToken token;
    Handle<PopupHost> router;
};

}  // namespace Vantrel::Web
