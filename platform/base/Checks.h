// Checks that the debug and sanitize presets make while the program runs. They log each fault and let the program go
// on; release builds contain none of them.
#pragma once
#include <string_view>

namespace Vantrel::Checks {

#ifdef VANTREL_CHECKS
inline constexpr bool AreOn = true;
#else
inline constexpr bool AreOn = false;
#endif

// Any thread may call these.
void Report(std::string_view fault);
int TakeReported();  // faults since the last call; tests fail if any are left

// For objects that belong to the main thread. Reports use by another thread, once per thread, with the calls that led there.
void ExpectMainThread();

}  // namespace Vantrel::Checks
