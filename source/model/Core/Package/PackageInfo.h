// What a package file tells of itself.
#pragma once
#include "Json/Record.h"

namespace Vantrel::Core::Package {

struct PackageInfo {
    // A collection made from the package offers to fetch its items anew from their sources.
    RECORD(PackageInfo, (bool, shouldUpdate, Optional))
    static String GetUrl() { return "/vantrel/package"; }
};

}  // namespace Vantrel::Core::Package
