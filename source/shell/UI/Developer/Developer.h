// What developers may want to see over everything else: the frames of each second, the last value that a script has logged,
// and every touch. Each is switched on in the settings.
#pragma once
#include "Reactivity/Dep.h"

namespace Vantrel::UI::Developer {

// Once, before the first screen. Stays for the whole run.
void Start();

// What the running script has logged last.
inline const Ref DebugLogValue{0.0f};

}  // namespace Vantrel::UI::Developer
