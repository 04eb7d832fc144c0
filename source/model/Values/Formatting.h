// Texts for sizes, shares and the values of sliders.
#pragma once
#include <functional>

#include "base/String.h"

namespace Vantrel::Formatting {

String ToSize(int64_t bytes);  // "0.98 KB"

// The share p / q. Only a full one is 1, and only none is 0: all others stay between 0.001 and 0.999.
float ToResultPercentage(int p, int q);
String ToResultPercentageString(int p, int q);

// How many digits the value has behind the point, and the step that they can show: 0.25 has 2 and 0.01.
int GetFractionalDigits(float value);
float GetFractionalStep(float value);

// Shows values as exactly as their step needs. Percentages are shown times 100, without the sign: that is their unit's.
using Formatter = std::function<String(float)>;
Formatter GetFloatFormatter(float step);
Formatter GetPercentageFormatter(float step);
// By the unit's text key.
Formatter GetFormatter(float step, const String& unit);

}  // namespace Vantrel::Formatting
