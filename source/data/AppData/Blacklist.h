// The handles of the users whom this user has blocked. What they have made is hidden.
#pragma once
#include <unordered_set>

#include "Reactivity/Dep.h"

namespace Vantrel::AppData::Blacklist {

using Handles = std::shared_ptr<const std::unordered_set<String>>;

void Initialize();
Dep<Handles> Value();  // a new set after each change
bool Has(const String& handle);
void Add(const String& handle);
void Remove(const String& handle);
// Works like Collections::Finish.
Task<> Finish();

}  // namespace Vantrel::AppData::Blacklist
