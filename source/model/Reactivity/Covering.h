// A value that changes whenever any of many others does, as the one that counts the changes of all texts. A computed value that
// watches it may read all of them: the debug preset takes them for watched.
#pragma once
#include "Reactivity/Dep.h"

namespace Vantrel::Reactivity {

// For a value that lasts as long as the program. Gives it back.
Ref<int> Covering(Ref<int> value);

}  // namespace Vantrel::Reactivity
