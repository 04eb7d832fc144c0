// An overlay for developers, above everything else: the frame rate, the last value that a script has logged, and all
// touches. Each is switched on in the settings.
#pragma once
#include "Reactivity/Dep.h"

namespace Vantrel::UI::Developer {

// Called once, before the first screen. The overlay stays until the program ends.
void Start();

// The last value that a running script has logged.
inline const Ref DebugLogValue{0.0f};

}  // namespace Vantrel::UI::Developer
