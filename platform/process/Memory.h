// How much memory a whole program takes.
#pragma once
#include <cstdint>
#include <string>

namespace Vantrel {

// In bytes, with swapped-out memory, and with freed memory that is kept for reuse until GiveBackFreedMemory is called.
int64_t TakenMemory(const std::string& process = "self");  // or its number
void GiveBackFreedMemory();  // slow

}  // namespace Vantrel
