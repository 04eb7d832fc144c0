// Putting items into the user's collections, and fetching those that are there anew.
#pragma once
#include "Browsing/Browsing.h"
#include "Routing/LoadingRoute.h"

namespace Vantrel::Routes {

// Asks which collection favourites go to.
Handle<Routing::StepRoute<>> SaveInfo(ItemType kind);

// Each copies items with all that they need, one after another, and reports whether all went well. An item is taken from the
// list when it is there; those that are not stay in it.
using SavingRoute = Routing::LoadingRoute<bool>;
using Items = Array<Shared<Core::IItem>>;
Handle<SavingRoute> SaveItems(String collectionId, Ref<Items> items, Source source);
// From the servers that they came from.
Handle<SavingRoute> UpdateItems(Ref<Items> items, Source collection);

}  // namespace Vantrel::Routes
