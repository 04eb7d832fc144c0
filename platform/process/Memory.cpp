#include "process/Memory.h"

#include <malloc.h>

#include <fstream>
#include <limits>

namespace Vantrel {

int64_t TakenMemory(const std::string& process) {
    int64_t kilobytes = 0, count;
    std::ifstream status("/proc/" + process + "/status");
    for (std::string name; status >> name; status.ignore(std::numeric_limits<std::streamsize>::max(), '\n')) {
        if ((name == "RssAnon:" || name == "VmSwap:") && status >> count) kilobytes += count;
    }
    return kilobytes * 1024;
}

void GiveBackFreedMemory() { malloc_trim(0); }

}  // namespace Vantrel
