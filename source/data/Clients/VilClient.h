// Fetches items that are known only by their server and name, such as those in a room's messages. Callers that ask for the
// same item at the same time share one request, which is cancelled when the last of them has gone.
// Strangers choose the servers, and may name hundreds that never answer, so only the latest requests are waited for.
#pragma once
#include "Core/Items.h"
#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Clients {

class VilClient : public Owner {
public:
    explicit VilClient(Core::ItemType kind) : kind_(kind) {}

    // Returns null if the item cannot be fetched; throws only if the token is cancelled.
    Task<Shared<Core::IItem>> Get(Core::Vil vil, CancellationToken token);

private:
    using Waiter = Completion<Shared<Core::IItem>>;
    struct Request : Counted {
        explicit Request(Core::Vil named) : vil(std::move(named)) {}
        const Core::Vil vil;
        CancellationSource cancellation;
        std::vector<Waiter> waiters;
        int stillWaiting = 0;  // how many of them still wait
    };
    Task<> Run(Handle<Request> request);
    void GiveUp(Handle<Request> request);

    Core::ItemType kind_;
    std::vector<Handle<Request>> requests_;  // the oldest first
};

}  // namespace Vantrel::Clients
