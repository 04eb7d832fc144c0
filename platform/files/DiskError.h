// Thrown in place of an ordinary error when the disk is full or cannot be written to. The file is not to blame then, so
// code that writes many files stops at the first such error.
#pragma once
#include <cerrno>
#include <exception>

#include "base/Error.h"

namespace Vantrel::Files {

struct DiskError final : Error {
    using Error::Error;
    static bool IsMeantBy(int code) { return code == ENOSPC || code == EDQUOT || code == EFBIG || code == EROFS; }
};

inline bool IsDiskError(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const DiskError&) {
        return true;
    } catch (...) {
        return false;
    }
}

}  // namespace Vantrel::Files
