#include "Details/Details.h"

#include "Core/ServerAddress.h"
#include "Details/ItemDetails.h"
#include "I18n/Routes.h"
#include "Internationalization/ForKind.h"
#include "base/Frame.h"
#include "loop/Window.h"

namespace Vantrel::Routes {

void EnterRoom(const Handle<Routing::Router>& router, const RoomTarget& room) {
    if (!room.server || !GetDestinations().joinRoom) return Log(LogLevel::Warning, "There is no way into this room");
    Routing::StepResult<> join;
    auto enter = [room] { return GetDestinations().joinRoom(room); };
    Routing::StepChain(router).Step(enter, join).Complete([=] { router->Remove(join.Id()); });
}

void OpenItem(const Handle<Routing::Router>& router, Source source, Clients::ItemTarget item, const OnItem& onItem) {
    if (onItem && item.item && onItem(item.item)) return;
    if (item.kind == ItemType::Room) {
        return EnterRoom(router, {source.As<Clients::CustomServerClient>(), item.name, item.title, nullptr, {}});
    }
    // Outlives the screen, so that a refreshed one shows the item at once.
    Ref<Shared<Core::IItem>> shownItem(item.item);
    router->Push([=] { return ItemDetails({item.kind, item.name, shownItem, source, onItem}); });
}

void ShareItem(Routing::Router& router, ItemType kind, const String& address, const String& name) {
    String server = Core::SanitizeInputAddress(address);
    Loop::SetClipboard(Core::Server::ServerItemDetails::GetShareLink(kind, server, name).ToStd());
    auto text = I18n::ForKind(kind, I18n::Routes.Server.Details, [](auto& texts) { return texts.ShareSuccess.Title; });
    router.ShowSuccess([text] { return text; });
}

Task<> OpenItemLater(Handle<Routing::Route> page, Source source, Clients::ItemTarget item, OnItem onItem) {
    auto isPageVisible = [page] { return !page->router->IsCovered(page->id); };
    if (!isPageVisible()) co_await Frame::Until(isPageVisible, page->token);
    OpenItem(page->router, source, item, onItem);
}

}  // namespace Vantrel::Routes
