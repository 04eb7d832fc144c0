// Putting items into the user's collections, and fetching those that are there anew.
#pragma once
#include "Browsing/Browsing.h"
#include "Routing/LoadingRoute.h"
#include "Web/PopupsOfWork.h"

namespace Vantrel::Routes {

// Asks which collection favourites go to.
Handle<Routing::StepRoute<>> SaveInfo(ItemType kind);

// Each copies an item with all that it needs, and reports whether that went well. Nothing is written when it did not. Those
// that follow each other share their popups.
using SavingRoute = Routing::LoadingRoute<bool>;
Handle<SavingRoute> SaveItem(
    String collectionId, Shared<Core::IItem> item, Source source, Handle<Web::PopupsOfWork> popups = nullptr);
// From the server that it came from.
Handle<SavingRoute> UpdateItem(Shared<Core::IItem> item, Source collection, Handle<Web::PopupsOfWork> popups = nullptr);

}  // namespace Vantrel::Routes
