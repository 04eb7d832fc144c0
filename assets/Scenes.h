// The larger pictures: what lies behind the title, and the banners of the servers that are there from the start. Users'
// data names them by the hash of their bytes, so the same bytes must come out on every machine: only plain arithmetic and
// roots are used here, whose results the standard fixes to the last bit.
#pragma once
#include "Image.h"

namespace Assets {

Image NightScene();
Image SpringScene();
Image NewsBanner();
Image GameBanner();

}  // namespace Assets
