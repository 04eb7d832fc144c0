// The screen of one item: what it is, what can be done with it, and what its source knows of it beyond the item's own record.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

struct DetailsTarget {
    ItemType kind;
    String name;
    Ref<Shared<Core::IItem>> item;  // null until it has been fetched
    Source source;
    OnItem onItem;
};
Handle<Routing::Route> ItemDetails(DetailsTarget target);

}  // namespace Vantrel::Routes
