// The users whom the user has blocked, by their handles. What they have made is hidden.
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
// As with Collections.
Task<> Finish();

}  // namespace Vantrel::AppData::Blacklist
