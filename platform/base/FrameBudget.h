// Splits long work on the main thread into frames: waits for the next frame if this one has already taken too long.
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
