// What a run asks of the device while it has the screen: the camera on its play area, a picture that does not turn or change
// its size, and a display that stays on. All is given back when this goes.
#pragma once
#include "base/Geometry.h"
#include "base/String.h"

namespace Vantrel::Runtimes {

class RunSession {
public:
    RunSession(String name, const Rect& playArea);
    RunSession(const RunSession&) = delete;
    ~RunSession();

private:
    String name_;
};

}  // namespace Vantrel::Runtimes
