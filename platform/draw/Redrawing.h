// What it takes to draw only a part of a picture anew.
#pragma once
#include "base/Geometry.h"

namespace Vantrel::Draw::Gpu {

// Whether a window still has its last picture when the next one is drawn. Graphics cards take turns with several; a processor
// that does their work has one, and it is there that drawing less matters.
bool IsWindowKept();
// From now on nothing changes outside of these whole pixels; null lifts the limit.
void LimitTo(const Rect* place);

}  // namespace Vantrel::Draw::Gpu
