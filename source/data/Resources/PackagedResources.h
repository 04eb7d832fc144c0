// The few resources that come with the program under their hash, so that the first start has pictures before anything is
// downloaded. Whoever holds the packaged files fills this in before the program starts.
#pragma once
#include <functional>
#include <unordered_set>

#include "base/Task.h"
#include "base/Values.h"

namespace Vantrel::AppData {

struct PackagedResources {
    std::unordered_set<String> hashes;
    std::function<Task<Bytes>(String)> load;
    // Of the default servers; null for none.
    String officialBannerHash, pallasBannerHash;

    static PackagedResources& Get() {
        [[clang::no_destroy]] static PackagedResources resources;
        return resources;
    }
};

}  // namespace Vantrel::AppData
