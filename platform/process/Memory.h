// How much memory the whole program takes.
#pragma once
#include <cstdint>

namespace Vantrel {

// In bytes, with swapped-out memory, and with freed memory that is kept for reuse until GiveBackFreedMemory is called.
int64_t TakenMemory();
void GiveBackFreedMemory();  // slow

}  // namespace Vantrel
