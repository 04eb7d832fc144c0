// An asynchronous load that can be restarted while it runs, with a flag that shows whether one is under way.
#pragma once
#include <functional>

#include "Reactivity/Dep.h"
#include "base/Cancellation.h"

namespace Vantrel {

// Make it a member of the object that the work belongs to. The work runs in the lifetime in which the loader was made.
class Loader {
public:
    using Work = std::function<Task<>(CancellationToken)>;
    // The flag may be absent. The token is the owner's.
    Loader(Work work, Ref<bool> isLoading, CancellationToken token);

    // Cancels the previous run and starts a new one. The flag is true until the newest run has ended; failures are logged.
    void Load();
    // Leaves the flag as it is: the next load, or the code that cancelled, sets it.
    void Cancel();

private:
    Work work_;
    Ref<bool> isLoading_;
    CancellationToken token_;
    Handle<Lifetime> lifetime_ = Lifetime::Current();
    std::optional<CancellationSource> cancellation_;
    std::shared_ptr<int> newestRun_ = std::make_shared<int>(0);
};

}  // namespace Vantrel
