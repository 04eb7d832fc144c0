// What is JSON and what is not, in agreement with a library.
#include <cstdlib>
#include <nlohmann/json.hpp>

#include "Json/Json.h"

using namespace Vantrel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string_view text(reinterpret_cast<const char*>(data), size);
    if (text.contains('\0') || text.starts_with("\xef\xbb\xbf")) return 0;  // an end and a byte-order mark, to the library
    std::string fault;
    try {
        Json::Check(text);
    } catch (const Json::Failure& failure) {
        fault = failure.what();
    }
    bool isTooDeep = fault.contains("nested");
    bool hasLargeNumber = text.find_first_of("eE") != text.npos || size > 300;  // of no interest here, too large there
    bool mayHaveHalf = text.contains("\\ud") || text.contains("\\uD");  // of a pair of escapes, which the library refuses
    bool isJson = nlohmann::json::accept(text);
    if (isJson != fault.empty() && !isTooDeep && (isJson || (!hasLargeNumber && !mayHaveHalf))) std::abort();
    Json::DeserializeOrDefault<OrderedMap<String, Array<String>>>(text);
    return 0;
}
