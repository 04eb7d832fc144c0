// Searching the items of a collection, which has no server to do it. The form offers what the collection really holds; the
// answers come back as the queries of a list:
//
//     auto form = CollectionSearch::MakeForm(ItemType::Level, levels, offered);
//     auto found = CollectionSearch::Find(ItemType::Level, levels, {{"keywords", "night"}, {"author", "0,2"}}, offered);
#pragma once
#include <map>

#include "Core/CollectionData.h"
#include "Core/Server/ServerForm.h"

namespace Vantrel::Clients::CollectionSearch {

using Items = Core::CollectionData::Items;

// The values that forms have had to choose from, by kind and query. Whoever has it answered while the items change keeps it.
using Offered = std::map<std::pair<Core::ItemType, std::string>, std::vector<String>>;

Shared<Core::Server::ServerForm> MakeForm(Core::ItemType kind, const Items& all, Offered& offered);

// Queries that mean nothing here change nothing.
Items Find(Core::ItemType kind, const Items& all, const OrderedMap<String, String>& queries, Offered& offered);

// For a list of several pages. A random order is drawn here once, or each page would repeat items of others and leave some out.
OrderedMap<String, String> WithOneOrder(OrderedMap<String, String> queries);

}  // namespace Vantrel::Clients::CollectionSearch
