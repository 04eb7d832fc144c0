// Remembers what each web address delivered last: which file of the repository, and the marks by which the server tells
// whether that is still right. So a resource without a hash of its own is asked about once a day, and downloaded only when
// it has changed.
#pragma once
#include <optional>

#include "Reactivity/Dep.h"
#include "base/Task.h"

namespace Vantrel::AppData::Cache {

struct Found {
    bool isExpired;  // after a day, or after Expire
    String hash, eTag, lastModified;
};

void Initialize();
// The number of addresses.
Dep<int> Count();

// An answer with neither mark is not remembered, and what was known of its address is forgotten.
void Set(const String& url, const String& hash, const String& eTag, const String& lastModified);
std::optional<Found> TryGet(const String& url);

void Expire();
// Forgets the addresses whose files have gone from the repository.
Task<> ForgetLost();
void Delete();

}  // namespace Vantrel::AppData::Cache
