// How long the steps of a run take, for developers.
#pragma once
#include "Json/Record.h"
#include "base/Frame.h"

namespace Vantrel::Runtimes {

class PerformanceTimer {
public:
    void Reset() { start_ = Frame::RealTime(); }
    float Elapsed() const { return static_cast<float>((Frame::RealTime() - start_) * 1000); }  // in milliseconds

private:
    double start_ = Frame::RealTime();
};

// A table of what was measured, as it is exported.
struct PerformanceData {
    RECORD(PerformanceData,
        (String, type, Needed),
        (Array<String>, names, Needed),
        (Array<Array<float>>, values, Needed))  // rows with a value for each name
};

}  // namespace Vantrel::Runtimes
