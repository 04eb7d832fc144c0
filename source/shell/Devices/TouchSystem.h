// The touches of each frame, as plain records. A running level passes them to its scripts and stores them in the replay.
// Widgets get pointer events instead (input/Receiver.h).
#pragma once
#include <cstdint>
#include <vector>

namespace Vantrel::Touch {

// Scripts and replays read the members in this order. Times are in seconds, positions in pixels from the lower left corner.
// `s` is the touch's start, `d` its movement since the last frame, `v` that movement per second.
struct Touch {
    int32_t systemId;
    int32_t touchId;  // 101 for the first touch since the start, then counting up
    bool started, ended;  // both in one frame for a short tap
    double t, sT;
    float x, y, sX, sY, dX, dY, vX, vY;
    float vR, vW;  // the speed, and its direction in radians
};

namespace TouchSystem {

// From then on, the touches are updated in each frame.
void Initialize();

const std::vector<Touch>& Touches();
// Whether several touches were cancelled in this frame: the device has recognised a palm, or a gesture of its own.
bool IsAbnormal();

}  // namespace TouchSystem

}  // namespace Vantrel::Touch
