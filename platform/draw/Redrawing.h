// What it takes to draw only a part of a picture anew.
#pragma once
#include "base/Geometry.h"

namespace Vantrel::Draw::Gpu {

// Whether the processor does the work of a graphics card.
bool IsSoftware();
// From now on nothing changes outside of these whole pixels; null lifts the limit.
void LimitTo(const Rect* place);

}  // namespace Vantrel::Draw::Gpu
