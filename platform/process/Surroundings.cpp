#include "process/Surroundings.h"

#include <malloc.h>

#include <cstdlib>
#include <filesystem>

namespace Vantrel {

// Where the driver keeps its compiled shaders.
static std::filesystem::path CacheFolder() {
    if (const char* folder = std::getenv("MESA_SHADER_CACHE_DIR")) return folder;
    if (const char* folder = std::getenv("XDG_CACHE_HOME")) return folder;
    const char* home = std::getenv("HOME");
    return std::filesystem::path(home ? home : "/") / ".cache";
}

static bool HasRoomForShaders() {
    constexpr uintmax_t Needed = 16 << 20;
    std::error_code error;
    auto folder = CacheFolder();
    while (!exists(folder, error) && folder.has_relative_path()) folder = folder.parent_path();
    auto room = space(folder, error);
    return error || room.available >= Needed;
}

void PrepareProcess() {
    // On a full disk, the program would end when the driver writes to its cache file.
    if (!HasRoomForShaders()) setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
    // Otherwise the allocator keeps freed memory for each of many threads.
    mallopt(M_ARENA_MAX, 2);
}

}  // namespace Vantrel
