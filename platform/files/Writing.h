// What all that write files have in common.
#pragma once
#include "files/Descriptor.h"

namespace Vantrel::Files {

// Raises what the system has just reported about an attempt to write. A folder that this user may not write to is as good as a
// full disk.
[[noreturn]] inline void FailToWrite(const char* what, const std::string& path) {
    bool isRefused = errno == EACCES || errno == EPERM;
    if (isRefused) throw DiskError(std::string(what) + " " + path + ": " + std::generic_category().message(errno));
    FailWithErrno(what, path);
}

// Opens a file for writing, and makes the folders that are missing: they may not have been made since the disk was full.
enum class Existing { Empty, Refuse };
Descriptor Create(const std::string& path, int rights, Existing existing = Existing::Empty);

// Waits until the disk knows which files the folder has.
void FlushNames(const std::string& folder);

}  // namespace Vantrel::Files
