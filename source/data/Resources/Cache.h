// Remembers what each web address delivered last: the file in the repository, and the ETag and date by which the server
// tells whether that is still current. So a resource without a hash of its own is checked once a day, and downloaded only if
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

// An answer with neither an ETag nor a date is not remembered, and the address is forgotten.
void Set(const String& url, const String& hash, const String& eTag, const String& lastModified);
std::optional<Found> TryGet(const String& url);
// For a file that cannot be read: it may be a page that something in the network has sent in its place, such as a login page.
// The next attempt downloads it again.
void Forget(const String& url);

void Expire();
// Forgets the addresses whose files have gone from the repository.
Task<> ForgetLost();
void Delete();

}  // namespace Vantrel::AppData::Cache
