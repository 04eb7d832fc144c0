#include "base/Error.h"

#include <execinfo.h>

namespace Vantrel {

Error::Error(const std::string& message) : std::runtime_error(message) {
    backtrace(calls.data(), static_cast<int>(calls.size()));
}

}  // namespace Vantrel
