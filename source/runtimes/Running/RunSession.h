// What a run asks of the device while it has the screen: the camera on its play area, a picture that does not turn or change
// its size, and a display that stays on. All is given back when this goes, and the size with the last note.
#pragma once
#include "base/Geometry.h"
#include "base/String.h"

namespace Vantrel::Runtimes {

class RunSession {
public:
    RunSession(String name, const Rect& playArea);
    RunSession(const RunSession&) = delete;
    ~RunSession();

    void LetSizeGo();
    // For another start, with the camera where it was: a replay may have moved it meanwhile. False when the window has got a size
    // for which the run is not made.
    bool TakeSizeBack();

private:
    String name_;
    Rect playArea_;
    Vector2 windowSize_;
};

}  // namespace Vantrel::Runtimes
