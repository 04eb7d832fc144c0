// Carries the window's events to who wants them: touches to whoever reads them each frame, the pointer to the objects of
// the canvas (Receiver.h), keys and texts to the one that has the focus.
#pragma once
#include <cstdint>
#include <vector>

#include "base/Geometry.h"

namespace Vantrel::Input {

// Connects the frame loop with all of this, anew. Ends with the loop's own teardown.
void Start();

// A finger, a pen or the pressed mouse, in every frame from its first to its last event.
struct Touch {
    enum class Phase { Down, Ended, Cancelled };  // a touch may end in the frame in which it began

    int32_t id;  // never used again
    Phase phase;
    double time, startTime;  // of its latest and its first event, on the clock of Frame::RealTime
    Vector2 position, startPosition;
};
// Those of this frame, in the order in which they began.
const std::vector<Touch>& Touches();

}  // namespace Vantrel::Input
