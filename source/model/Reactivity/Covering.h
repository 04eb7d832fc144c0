// Marks a value that changes whenever any of many others does, such as the one that counts the changes of all texts. A
// computed value that watches it may read all of those: the debug preset does not complain.
#pragma once
#include "Reactivity/Dep.h"

namespace Vantrel::Reactivity {

// Only for a value that lasts as long as the program. Returns the value.
Ref<int> Covering(Ref<int> value);

}  // namespace Vantrel::Reactivity
