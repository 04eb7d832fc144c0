#include "Clients/VilClient.h"

#include "Clients/CustomServerClient.h"

namespace Vantrel::Clients {

constexpr size_t MostRequests = 100;  // more than a room's tabs show, and few enough to leave connections for other servers

Task<Shared<Core::IItem>> VilClient::Get(Core::Vil vil, CancellationToken token) {
    token.ThrowIfCancelled();
    Waiter waiter;
    auto task = waiter.GetTask();
    auto running = std::ranges::find(requests_, vil, &Request::vil);
    bool isNew = running == requests_.end();
    auto request = isNew ? New<Request>(vil) : *running;
    request->waiters.push_back(waiter);
    ++request->stillWaiting;
    if (isNew) {
        if (requests_.size() >= MostRequests) GiveUp(requests_.front());
        requests_.push_back(request);
        Spawn(Run(request));
    }
    auto registration = token.Register([=, this] {
        waiter.TryCancel();  // first, since GiveUp would complete it
        if (--request->stillWaiting == 0) GiveUp(request);
    });
    co_return co_await task;
}

void VilClient::GiveUp(Handle<Request> request) {
    std::erase(requests_, request);
    request->cancellation.Cancel();
}

Task<> VilClient::Run(Handle<Request> request) {
    Shared<Core::IItem> item;
    try {
        auto& vil = request->vil;
        auto server = New<CustomServerClient>(nullptr, vil.address);
        item = (co_await server->GetDetails({kind_, vil.name, vil.name}, {.token = request->cancellation.Token()}))->item;
    } catch (...) {  // callers get null, and show what they already have
    }
    std::erase(requests_, request);
    for (auto& waiter : request->waiters) waiter.TryComplete(item);
}

}  // namespace Vantrel::Clients
