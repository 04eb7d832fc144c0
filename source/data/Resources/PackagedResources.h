// The few resources that come with the program, by their hash, so that the first start has pictures before anything is
// downloaded. Assets::Preload fills this in before anything else starts.
#pragma once
#include <functional>
#include <unordered_set>

#include "base/Task.h"
#include "base/Values.h"

namespace Vantrel::AppData {

struct PackagedResources {
    std::unordered_set<String> hashes;
    std::function<Task<Bytes>(String)> load;
    // The default servers' banners; null for none.
    String officialBannerHash, pallasBannerHash;

    static PackagedResources& Get() {
        [[clang::no_destroy]] static PackagedResources resources;
        return resources;
    }
};

}  // namespace Vantrel::AppData
