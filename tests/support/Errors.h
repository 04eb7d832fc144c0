// Returns the message of the error that a call throws, or an empty string.
#pragma once
#include <string>

#include "base/Error.h"

namespace Vantrel {

template <class Call> std::string ErrorOf(Call call) {
    try {
        call();
    } catch (const Error& error) {
        return error.what();
    }
    return "";
}

}  // namespace Vantrel
