// What a source lets players do with an item: like it, report it, change it. Each action is a form; one without anything to fill
// in is sent at once.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

struct ItemAction {
    Shared<ServerForm> form;
    Handle<Draw::Texture> icon;
    ItemType kind;
    Source source;
    Handle<Routing::Route> page;  // the item's, which may go or load anew when the source asks for it
    Ref<Shared<Core::IItem>> item;
    OnItem onItem;
};
Task<> RunItemAction(ItemAction action);

}  // namespace Vantrel::Routes
