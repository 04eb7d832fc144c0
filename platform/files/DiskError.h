// Raised in place of an ordinary error when the disk takes nothing more: it is full, or cannot be written to. No file is to
// blame then, and whoever writes many ends with the first.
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
