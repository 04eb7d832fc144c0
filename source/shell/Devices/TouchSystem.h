// The touches of each frame, as plain records: what a running level gives to its scripts and keeps in the replay. Widgets
// hear of the pointer in another way (input/Receiver.h).
#pragma once
#include <cstdint>
#include <vector>

namespace Vantrel::Touch {

// Scripts and replays read the members in this order. Times are in seconds and places in pixels from the lower left corner;
// `s` is where and when the touch began, `d` the way since the last frame, `v` that way in a second.
struct Touch {
    int32_t systemId;
    int32_t touchId;  // 101 for the first of the run; the next is one more
    bool started, ended;  // both in one frame for a short tap
    double t, sT;
    float x, y, sX, sY, dX, dY, vX, vY;
    float vR, vW;  // the speed, and its direction as an angle
};

namespace TouchSystem {

// Takes the touches anew in each frame.
void Initialize();

const std::vector<Touch>& Touches();
// Several touches were cancelled in this frame: the device has taken a palm or a gesture for itself.
bool IsAbnormal();

}  // namespace TouchSystem

}  // namespace Vantrel::Touch
