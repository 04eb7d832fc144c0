// Delivers the window's events: touches to code that reads them in each frame, pointer events to the objects of the
// canvas (Receiver.h), keys and text to the receiver that has the focus.
#pragma once
#include <cstdint>
#include <vector>

#include "base/Geometry.h"

namespace Vantrel::Input {

// Connects input to the frame loop, in place of an earlier connection. Ends with the loop's own teardown.
void Start();

// A finger, a pen or the pressed mouse, in every frame from its first to its last event.
struct Touch {
    enum class Phase { Down, Ended, Cancelled };  // a touch may end in the frame in which it began

    int32_t id;  // never used again
    Phase phase;
    double time, startTime;  // of its latest and its first event, on the clock of Frame::RealTime
    Vector2 position, startPosition;
};
// The touches of this frame, in the order in which they began.
const std::vector<Touch>& Touches();

}  // namespace Vantrel::Input
