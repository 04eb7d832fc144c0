// The files of the repository that a clean-up must not delete: those of the user's collections and of items chosen for
// engines and levels, and the pictures of servers and themes. All others can be downloaded again.
#pragma once
#include <unordered_set>

#include "base/String.h"
#include "base/Task.h"

namespace Vantrel::AppData::RepositoryWhitelist {

// Fails if a collection's file cannot even be read; then nothing may be deleted.
Task<std::unordered_set<String>> GetWhitelist();

}  // namespace Vantrel::AppData::RepositoryWhitelist
