#include "Clients/VilClient.h"

#include "Clients/CustomServerClient.h"

namespace Vantrel::Clients {

Task<Shared<Core::IItem>> VilClient::Get(Core::Vil vil, CancellationToken token) {
    token.ThrowIfCancelled();
    Waiter waiter;
    auto task = waiter.GetTask();
    Handle<Request>& running = requests_[vil];
    bool isNew = !running;
    if (isNew) running = New<Request>();
    auto request = running;
    request->waiters.push_back(waiter);
    ++request->stillWaiting;
    if (isNew) Spawn(Run(vil, request));
    auto registration = token.Register([=, this] {
        if (--request->stillWaiting == 0) {
            Forget(vil, request);
            request->cancellation.Cancel();
        }
        waiter.TryCancel();
    });
    co_return co_await task;
}

// A new request for the same item may have begun since.
void VilClient::Forget(const Core::Vil& vil, const Handle<Request>& request) {
    auto found = requests_.find(vil);
    if (found != requests_.end() && found->second == request) requests_.erase(found);
}

Task<> VilClient::Run(Core::Vil vil, Handle<Request> request) {
    Shared<Core::IItem> item;
    try {
        auto server = New<CustomServerClient>(nullptr, vil.address);
        item = (co_await server->GetDetails({kind_, vil.name, vil.name}, {.token = request->cancellation.Token()}))->item;
    } catch (const std::exception&) {  // callers get null, and show what they already have
    }
    Forget(vil, request);
    for (auto& waiter : request->waiters) waiter.TryComplete(item);
}

}  // namespace Vantrel::Clients
