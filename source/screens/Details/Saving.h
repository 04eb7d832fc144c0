// Saving items to the user's collections, and updating those that are there.
#pragma once
#include "Browsing/Browsing.h"
#include "Routing/LoadingRoute.h"

namespace Vantrel::Routes {

// Asks which collection favourites go to.
Handle<Routing::StepRoute<>> ChooseCollection(ItemType kind);

// Each copies items with all that they need, one after another, and reports whether all went well. An item is removed from
// `items` when it has been copied; those that have failed stay.
using SavingRoute = Routing::LoadingRoute<bool>;
using Items = Array<Shared<Core::IItem>>;
Handle<SavingRoute> SaveItems(String collectionId, Ref<Items> items, Source source);
// Fetches saved items again from the servers that they came from.
Handle<SavingRoute> UpdateItems(Ref<Items> items, Source collection);

}  // namespace Vantrel::Routes
