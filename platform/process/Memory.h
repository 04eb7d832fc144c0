// How much memory the whole program takes.
#pragma once
#include <cstdint>

namespace Vantrel {

// In bytes, also of what lies on the disk meanwhile. With what was freed and is kept for later, unless that is given back.
int64_t TakenMemory();
void GiveBackFreedMemory();  // takes its time

}  // namespace Vantrel
