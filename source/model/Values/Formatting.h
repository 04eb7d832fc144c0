// Texts for sizes, shares and the values of sliders.
#pragma once
#include <functional>

#include "base/String.h"

namespace Vantrel::Formatting {

String ToSize(int64_t bytes);  // "0.98 KB"

// The share p / q. Only a full share is 1, and only an empty one is 0: all others stay between 0.001 and 0.999.
float ToResultPercentage(int p, int q);
String ToResultPercentageString(int p, int q);

// How many digits the value has after the decimal point, and the step that these can show: for 0.25, 2 and 0.01.
int GetFractionalDigits(float value);
float GetFractionalStep(float value);

// Shows values with as many digits as their step needs. Percentages are multiplied by 100; the sign comes with their unit.
using Formatter = std::function<String(float)>;
Formatter GetFloatFormatter(float step);
Formatter GetPercentageFormatter(float step);
// Chooses one of these by the text key of the unit.
Formatter GetFormatter(float step, const String& unit);

}  // namespace Vantrel::Formatting
