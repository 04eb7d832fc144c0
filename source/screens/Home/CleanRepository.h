// Keeps the files that the program has fetched within the size that the user allows.
#pragma once
#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Routes {

// Deletes what has not been used for longest. What the user has gathered stays, and does not count.
Task<> CleanRepository(CancellationToken token);

}  // namespace Vantrel::Routes
