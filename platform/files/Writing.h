// Helpers for all code that writes files.
#pragma once
#include "files/Descriptor.h"

namespace Vantrel::Files {

// Throws what errno says about a failed write. A folder that this user may not write to counts as a DiskError, like a
// full disk.
[[noreturn]] inline void FailToWrite(const char* what, const std::string& path) {
    bool isRefused = errno == EACCES || errno == EPERM;
    if (isRefused) throw DiskError(std::string(what) + " " + path + ": " + std::generic_category().message(errno));
    FailWithErrno(what, path);
}

// Opens a file for writing. Creates missing folders: the disk may have been full when they were to be created.
enum class Existing { Empty, Refuse };
Descriptor Create(const std::string& path, int rights, Existing existing = Existing::Empty);

// Flushes the folder's list of files to the disk.
void FlushNames(const std::string& folder);

}  // namespace Vantrel::Files
