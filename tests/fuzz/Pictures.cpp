// Pictures come from servers and from players' folders.
#include "base/Error.h"
#include "draw/Picture.h"

using namespace Vantrel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        Draw::Picture picture = Draw::DecodePicture({reinterpret_cast<const char*>(data), size});
        if (picture.pixels.size() != static_cast<size_t>(picture.width) * picture.height * 4) __builtin_trap();
    } catch (const Error&) {
    }
    return 0;
}
