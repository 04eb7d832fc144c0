#include "Details/Details.h"

#include "Details/ItemDetails.h"

namespace Vantrel::Routes {

static void OpenRoom(const Handle<Routing::Router>& router, const Source& source, const Clients::ItemTarget& room) {
    auto server = source.As<Clients::CustomServerClient>();
    if (!server || !GetDestinations().joinRoom) return Log(LogLevel::Warning, "There is no way into this room");
    Routing::StepResult<> join;
    auto enter = [=] { return GetDestinations().joinRoom({server, room.name, room.title, nullptr, {}}); };
    Routing::StepChain(router).Step(enter, join).Complete([=] { router->Remove(join.Id()); });
}

void OpenItem(const Handle<Routing::Router>& router, Source source, Clients::ItemTarget item, const OnItem& onItem) {
    if (onItem && item.item && onItem(item.item)) return;
    if (item.kind == ItemType::Room) return OpenRoom(router, source, item);
    // Outlives the screen, so that one that is loaded anew shows at once what was there.
    Ref<Shared<Core::IItem>> shown(item.item);
    router->Push([=] { return ItemDetails({item.kind, item.name, shown, source, onItem}); });
}

}  // namespace Vantrel::Routes
