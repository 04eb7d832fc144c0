// Fetches resources by their locators, once for all callers that ask at the same time. Files that are in the repository
// already, or come with the program, are not downloaded. For an address without a hash, the cache knows what it delivered
// last, and the server is asked once a day whether that is still current. Without a network, everything that was fetched
// before is still available. Downloads go straight into the repository and are opened there, so that their size does not
// matter.
#pragma once
#include <any>
#include <unordered_map>

#include "Core/References.h"
#include "Resources/Cache.h"
#include "Web/Hrq.h"

namespace Vantrel::Web {

// The hash of the bytes that arrived, which may differ from the locator's, and what Open has made of their file. All callers
// that asked together get the same object.
struct Delivery {
    String hash;
    std::any content;
};

class HrqManager : public Owner {
public:
    // Turns a file in the repository into what callers get. If that fails, the resource is looked for elsewhere. The token
    // is cancelled when nobody waits any more.
    using Open = Task<std::any> (*)(String hash, CancellationToken token);
    explicit HrqManager(Open open) : open_(open) {}

    // Callers that ask for the same locator share one download, which is cancelled when the last of them has gone.
    Task<Delivery> Get(Core::RL rl, Ref<float> progress, CancellationToken token);

private:
    struct Waiter : Counted {
        Ref<float> progress;
        Completion<Delivery> completion;
    };
    struct Download : Counted {
        CancellationSource cancellation;
        std::vector<Handle<Waiter>> waiters;
        float reported = -1;
        void Report(float progress);
    };

    void Leave(const Core::RL& rl, const Handle<Download>& download, const Handle<Waiter>& waiter);
    void Forget(const Core::RL& rl, const Handle<Download>& download);
    Task<> Run(Core::RL rl, Handle<Download> download);
    Task<Delivery> Resolve(Core::RL rl, Handle<Download> download);
    Task<bool> IsUnchanged(String url, AppData::Cache::Found known, Handle<Download> download);
    Task<Delivery> OpenFile(String hash, Handle<Download> download);
    Task<Delivery> Fetch(Core::RL rl, Handle<Download> download);
    static Task<> Send(HttpRequest hrq, Handle<Download> download);

    Open open_;
    std::unordered_map<Core::RL, Handle<Download>> downloads_;
};

}  // namespace Vantrel::Web
