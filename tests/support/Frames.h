// Runs the frame loop until a condition holds or a task is done.
#pragma once
#include <chrono>
#include <stdexcept>
#include <thread>

#include "base/Frame.h"

namespace Vantrel {

inline void RunFrame(double seconds = 0.01) {
    Frame::Begin(Frame::Time() + seconds);
    Frame::RunDue();
}

template <class Condition> void RunFramesUntil(Condition condition) {
    auto giveUp = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > giveUp) throw std::runtime_error("Waited for a minute in vain");
        RunFrame();
        std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
}

// Returns the task's result, or throws its error.
template <class T> T Await(const Task<T>& task) {
    RunFramesUntil([&] { return task.IsDone(); });
    return task.Result();
}

}  // namespace Vantrel
