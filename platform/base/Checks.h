// What the debug and sanitize presets look for while the program runs. They report what they find in the log and let the
// program go on; the release compiles none of it.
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
int TakeReported();  // how many there were since this was asked last; tests fail that leave some

// For what lives on the main thread alone. Tells once for each thread, with the calls that led there.
void ExpectMainThread();

}  // namespace Vantrel::Checks
