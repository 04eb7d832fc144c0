// What it takes to draw only a part of a picture anew.
#pragma once
#include "base/Geometry.h"

namespace Vantrel::Draw::Gpu {

// Whether the processor does the work of a graphics card.
bool IsSoftware();
// While it is there, nothing changes outside of these whole pixels.
class Limit {
public:
    explicit Limit(const Rect& place);
    ~Limit();
    Limit(const Limit&) = delete;
};

}  // namespace Vantrel::Draw::Gpu
