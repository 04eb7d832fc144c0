// Which files of the repository a clean-up must leave alone: what the user has gathered, and the pictures of servers and
// themes. All others can be downloaded again.
#pragma once
#include <unordered_set>

#include "base/String.h"
#include "base/Task.h"

namespace Vantrel::AppData::RepositoryWhitelist {

// Fails when a collection cannot even be read; then nothing may be deleted.
Task<std::unordered_set<String>> GetWhitelist();

}  // namespace Vantrel::AppData::RepositoryWhitelist
