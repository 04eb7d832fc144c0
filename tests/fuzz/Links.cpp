// A link from anywhere may start the program. Parsing never fails, and the server that a link names has a valid address.
#include <cstdlib>

#include "DeepLink/DeepLinkUtils.h"
#include "web/Uri.h"

using namespace Vantrel;
using namespace Vantrel::DeepLink;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string text(reinterpret_cast<const char*>(data), size);
    for (const std::string& url : {text, "vantrel://" + text, "https://link.vantrel.example/" + text}) {
        for (bool allowSystem : {false, true}) {
            auto link = DeepLinkUtils::Parse(url, allowSystem);
            auto server = link ? link.As<ServerDeepLinkHandler>() : nullptr;
            if (server && !Web::Uri::Parse(server->address)) std::abort();
        }
    }
    Counted::EmptyBin();
    return 0;
}
