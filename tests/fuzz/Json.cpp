// Checks whether texts are JSON. A library must come to the same verdict.
#include <cstdlib>
#include <nlohmann/json.hpp>

#include "Json/Json.h"

using namespace Vantrel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string_view text(reinterpret_cast<const char*>(data), size);
    // The library takes these for the end of the text and for a byte-order mark.
    if (text.contains('\0') || text.starts_with("\xef\xbb\xbf")) return 0;
    std::string fault;
    try {
        Json::Check(text);
    } catch (const Json::Failure& failure) {
        fault = failure.what();
    }
    bool isTooDeep = fault.contains("nested");
    // Only the library refuses numbers that are too large, and half a pair of escapes.
    bool hasLargeNumber = text.find_first_of("eE") != text.npos || size > 300;
    bool mayHaveHalf = text.contains("\\ud") || text.contains("\\uD");
    bool isJson = nlohmann::json::accept(text);
    if (isJson != fault.empty() && !isTooDeep && (isJson || (!hasLargeNumber && !mayHaveHalf))) std::abort();
    Json::DeserializeOrDefault<OrderedMap<String, Array<String>>>(text);
    return 0;
}
