// Searching the items of a collection, which has no server to do it. The form offers what the collection really holds; the
// answers come back as the queries of a list:
//
//     auto form = CollectionSearch::MakeForm(ItemType::Level, levels);
//     auto found = CollectionSearch::Find(ItemType::Level, levels, {{"keywords", "night"}, {"author", "0,2"}});
#pragma once
#include "Core/CollectionData.h"
#include "Core/Server/ServerForm.h"

namespace Vantrel::Clients::CollectionSearch {

using Items = Core::CollectionData::Items;

Shared<Core::Server::ServerForm> MakeForm(Core::ItemType kind, const Items& all);

// Queries that mean nothing here change nothing.
Items Find(Core::ItemType kind, const Items& all, const OrderedMap<String, String>& queries);

}  // namespace Vantrel::Clients::CollectionSearch
