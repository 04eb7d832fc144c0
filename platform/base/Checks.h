// What the debug preset looks for while the program runs. It reports what it finds in the log and lets the program go on;
// the other presets compile none of it.
#pragma once

namespace Vantrel::Checks {

#ifdef VANTREL_CHECKS
inline constexpr bool AreOn = true;
#else
inline constexpr bool AreOn = false;
#endif

// For what lives on the main thread alone. Tells once for each thread, with the calls that led there.
void ExpectMainThread();

}  // namespace Vantrel::Checks
