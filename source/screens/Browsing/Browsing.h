// Looking for items on a source: its home screen, the page of each kind of items, and their lists; and what the user does
// there, from a search to the creation of an item.
//
// To let the user choose an item, pass an OnItem callback. Every screen that is opened from here calls it with each tapped
// item. If it returns true, it has taken the item, and the item's own screen is not opened.
#pragma once
#include "Clients/ServerClient.h"
#include "Core/Server/ServerForm.h"
#include "Core/Server/ServerItems.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

using Source = Handle<Clients::ServerClient>;
using OnItem = std::function<bool(const Shared<Core::IItem>& item)>;
using Core::ItemType, Core::Server::ServerForm, Core::Server::ServerFormData;

Handle<Routing::Route> ServerHome(Source source, OnItem onItem = nullptr);

// Some sources have several pages for a kind: the type names one, null the main one.
Handle<Routing::Route> ItemInfo(ItemType kind, Source source, String type = nullptr, OnItem onItem = nullptr);

// The items that match the queries, beginning at `page`. The list sets `page` to the page in view as the user scrolls.
struct ListTarget {
    ItemType kind;
    Source source;
    Clients::Queries queries;
    Ref<int> page = Ref(0);
    OnItem onItem;
};
Handle<Routing::Route> ItemList(ListTarget target);
// To be called in a screen's Setup. Runs onChange when the screen is shown again and its collection has changed meanwhile.
// Refreshes it if the user has chosen another language or other options for its server.
void FollowSource(Routing::Route& screen, const Source& source, Action onChange);

// Asks the user for a page and reports it. Pages are numbered from 0 here, but from 1 on the screen.
Handle<Routing::StepRoute<int>> JumpToPage(int page, int pageCount);

// Some items of one kind under a title, as a section of a screen.
struct SectionContext {
    Source source;
    Handle<Routing::Router> router;
    CancellationToken token;
    OnItem onItem;
};
Routing::RouteSection ItemSection(const Shared<Core::Server::ServerItemSection>& section, const SectionContext& context);

// ---- Forms, which report what the user has filled in ----

struct FormsContent {
    Array<Shared<ServerForm>> forms;
    Clients::Queries values;  // initial values, for the form whose type they name
    Source source;
};
// Searches by keywords, or by one of the forms.
Handle<Routing::StepRoute<ServerFormData>> Search(FormsContent content, String quickSearchValues);
Handle<Routing::StepRoute<ServerFormData>> SectionSearch(FormsContent content);
// The queries of a keyword search, including those that the source adds to every such search.
Clients::Queries QuickSearchQueries(const String& keywords, const String& quickSearchValues);

// Lets the user create an item with one of the source's forms. `page` is the screen to which the user returns after that.
Task<> CreateItem(ItemType kind, Array<Shared<ServerForm>> forms, Handle<Routing::Route> page, Source source, OnItem onItem);

// The settings of a source: the languages in which it answers, signing in, and its own options.
Handle<Routing::Route> SourceConfiguration(
    Source source, Shared<Core::Server::ServerConfiguration> configuration, bool hasAuthentication);

// Shows a progress screen until the work is done. Fails if the work fails, and ends as cancelled if the user leaves.
using UploadWork = std::function<Task<>(Web::RequestConfig config)>;
Task<> Upload(Handle<Routing::Router> router, UploadWork work);

}  // namespace Vantrel::Routes
