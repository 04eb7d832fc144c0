// Turns the locator of a resource into its bytes, once for everybody who asks meanwhile. The repository knows what has been
// fetched before; the cache knows what an address delivered last, and the server is asked once a day whether that still
// holds; what came with the program is taken from there. With the network off, whatever was once here still is. What comes
// goes straight into the repository, so that its size does not matter, and is opened from there.
#pragma once
#include <any>
#include <unordered_map>

#include "Core/References.h"
#include "Resources/Cache.h"
#include "Web/Hrq.h"

namespace Vantrel::Web {

// The hash of the bytes that came, which may differ from the locator's, and what was made of their file: one and the same for
// all who asked together.
struct Delivery {
    String hash;
    std::any content;
};

class HrqManager : public Owner {
public:
    // Makes something of a file in the repository. When that fails, the resource is looked for elsewhere. The token is
    // cancelled when nobody waits any more.
    using Open = Task<std::any> (*)(String hash, CancellationToken token);
    explicit HrqManager(Open open) : open_(open) {}

    // Several who ask for one locator share one download. It ends when the last of them has gone.
    Task<Delivery> Get(Core::RL rl, Ref<float> progress, CancellationToken token);

private:
    struct Waiter : Counted {
        Ref<float> progress;
        Completion<Delivery> completion;
    };
    struct Download : Counted {
        CancellationSource source;
        std::vector<Handle<Waiter>> waiters;
        float reported = -1;
        void Report(float progress);
    };

    void Leave(const Core::RL& rl, const Handle<Download>& download, const Handle<Waiter>& waiter);
    void Forget(const Core::RL& rl, const Handle<Download>& download);
    Task<> Run(Core::RL rl, Handle<Download> download);
    Task<Delivery> Resolve(Core::RL rl, Handle<Download> download);
    Task<bool> IsUnchanged(String url, AppData::Cache::Found known, Handle<Download> download);
    Task<Delivery> Read(String hash, Handle<Download> download);
    Task<Delivery> Fetch(Core::RL rl, Handle<Download> download);
    static Task<> Send(HttpRequest hrq, Handle<Download> download);

    Open open_;
    std::unordered_map<Core::RL, Handle<Download>> downloads_;
};

}  // namespace Vantrel::Web
