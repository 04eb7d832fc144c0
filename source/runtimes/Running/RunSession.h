// What a run needs from the device while it has the screen: the camera on its play area, no rotation, a fixed window size,
// and a display that stays on. The destructor releases all of it; ReleaseWindowSize frees the size once the run has ended.
#pragma once
#include "base/Geometry.h"
#include "base/String.h"

namespace Vantrel::Runtimes {

class RunSession {
public:
    RunSession(String name, const Rect& playArea);
    RunSession(const RunSession&) = delete;
    ~RunSession();

    void ReleaseWindowSize();
    // For a restart: fixes the size again and puts the camera back, which a replay may have moved in the meantime. Returns
    // false if the window's size has changed, since the run was made for the old one.
    bool TryHoldWindowSize();

private:
    String name_;
    Rect playArea_;
    Vector2 windowSize_;
};

}  // namespace Vantrel::Runtimes
