// Items that messages name by server and name, as those of a room do. All who ask for one at the same time share the
// request; it ends when the last of them has gone.
#pragma once
#include <unordered_map>

#include "Core/Items.h"
#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Clients {

class VilClient : public Owner {
public:
    explicit VilClient(Core::ItemType kind) : kind_(kind) {}

    // Null for an item that cannot be had; fails only when the token is cancelled.
    Task<Shared<Core::IItem>> Get(Core::Vil vil, CancellationToken token);

private:
    using Waiter = Completion<Shared<Core::IItem>>;
    struct Request : Counted {
        CancellationSource source;
        std::vector<Waiter> waiters;
        int left = 0;  // of them, those that still wait
    };
    Task<> Run(Core::Vil vil, Handle<Request> request);
    void Forget(const Core::Vil& vil, const Handle<Request>& request);

    Core::ItemType kind_;
    std::unordered_map<Core::Vil, Handle<Request>> requests_;
};

}  // namespace Vantrel::Clients
