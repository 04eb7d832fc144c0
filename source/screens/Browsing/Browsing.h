// Looking for items on a source: its home screen, the page of each kind of items, and their lists; and what one does there,
// from a search to the creation of an item.
//
// Whoever wants the user to choose an item hands on a function. Every screen that is opened from here offers it each item that
// is tapped: when it takes the item, the item is not opened.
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

// The items that match the queries, from the page on that the cell holds. The list keeps the cell at the page in view.
struct ListTarget {
    ItemType kind;
    Source source;
    Clients::Queries queries;
    Ref<int> page = Ref(0);
    OnItem onItem;
};
Handle<Routing::Route> ItemList(ListTarget target);
// For the screens of a source, while they are set up: runs when one is seen again and its collection has changed meanwhile.
void FollowCollection(Routing::Route& screen, const Source& source, Action onChange);

// Asks for one of the pages and reports it. Pages count from 0, but from 1 for people.
Handle<Routing::StepRoute<int>> JumpToPage(int page, int pageCount);

// Some items of one kind under a title, as a section of a screen.
struct Surroundings {
    Source source;
    Handle<Routing::Router> router;
    CancellationToken token;
    OnItem onItem;
};
Routing::RouteSection ItemSection(const Shared<Core::Server::ServerItemSection>& section, const Surroundings& around);

// ---- Forms, which report what the user has filled in ----

struct FormsContent {
    Array<Shared<ServerForm>> forms;
    Clients::Queries values;  // what stands in the form of the type that they name
    Source source;
};
// By keywords, which need no form, or by one of the forms.
Handle<Routing::StepRoute<ServerFormData>> Search(FormsContent content, String quickSearchValues);
Handle<Routing::StepRoute<ServerFormData>> SectionSearch(FormsContent content);
// The queries of a search by keywords, with those that the source adds to each.
Clients::Queries QuickSearch(const String& keywords, const String& quickSearchValues);

// How an item of a kind is created from one of the source's forms, with the page of that kind around it.
Task<> CreateItem(ItemType kind, Array<Shared<ServerForm>> forms, Handle<Routing::Route> page, Source source, OnItem onItem);

// The settings of a source: the languages in which it answers, signing in, and its own options.
Handle<Routing::Route> SourceConfiguration(
    Source source, Shared<Core::Server::ServerConfiguration> configuration, bool hasAuthentication);

// Shows a screen with the progress until the work is done. Fails when it fails, and ends as cancelled when the user leaves.
using UploadWork = std::function<Task<>(Web::RequestConfig config)>;
Task<> Upload(Handle<Routing::Router> router, UploadWork work);

}  // namespace Vantrel::Routes
