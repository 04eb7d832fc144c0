// What a call complains of: the message of its error, or nothing.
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
