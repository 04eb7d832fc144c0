// Keeps the files that the program has fetched within the size that the user allows.
#pragma once
#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Routes {

// Deletes the least recently used files. What the user has gathered stays, and does not count (RepositoryWhitelist.h).
Task<> CleanRepository(CancellationToken token);

}  // namespace Vantrel::Routes
