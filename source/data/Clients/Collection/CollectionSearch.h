// Searches the items of a collection, which has no server to do it. The form offers only values that occur in the
// collection; the user's answers come back as the queries of a list:
//
//     auto form = CollectionSearch::MakeForm(ItemType::Level, levels, offered);
//     auto found = CollectionSearch::Find(ItemType::Level, levels, {{"keywords", "night"}, {"author", "0,2"}}, offered);
#pragma once
#include <map>

#include "Core/CollectionData.h"
#include "Core/Server/ServerForm.h"

namespace Vantrel::Clients::CollectionSearch {

using Items = Core::CollectionData::Items;

// All values that forms have offered so far, by kind and query. Keep it between calls, so that an answer still means the
// same after the items have changed.
using Offered = std::map<std::pair<Core::ItemType, std::string>, std::vector<String>>;

Shared<Core::Server::ServerForm> MakeForm(Core::ItemType kind, const Items& all, Offered& offered);

// Ignores queries that are not in the form.
Items Find(Core::ItemType kind, const Items& all, const OrderedMap<String, String>& queries, Offered& offered);

// Whether the list is in a random order, which is not the collection's.
bool IsShuffled(const OrderedMap<String, String>& queries);

// For a list of several pages: draws the random order once for all of them. Otherwise each page would be shuffled anew, and
// would repeat some items and leave others out.
OrderedMap<String, String> WithFixedOrder(OrderedMap<String, String> queries);

}  // namespace Vantrel::Clients::CollectionSearch
