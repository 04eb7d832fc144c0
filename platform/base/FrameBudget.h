// For work in many small steps on the main thread: it goes on in the next frame once this one has taken long enough.
//
//     for (auto& item : items) {
//         Copy(item);
//         co_await Frame::KeepBudget(token);
//     }
#pragma once
#include "base/Frame.h"

namespace Vantrel::Frame {

inline Task<> KeepBudget(CancellationToken token) {
    constexpr double Most = 0.05;
    if (RealTime() - Time() > Most) co_await Next(token);
}

}  // namespace Vantrel::Frame
