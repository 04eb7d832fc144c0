// What a package file says about itself.
#pragma once
#include "Json/Record.h"

namespace Vantrel::Core::Package {

struct PackageInfo {
    // If set, a collection made from the package offers to fetch its items again from their sources.
    RECORD(PackageInfo, (bool, shouldUpdate, Optional))
    static String GetUrl() { return "/vantrel/package"; }
};

}  // namespace Vantrel::Core::Package
