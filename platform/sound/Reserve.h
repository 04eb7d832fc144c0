// Chooses the length of the sound device's buffer: short, so that a tap is heard at once, and twice as long after each time
// that the device ran dry. For each change the device is reopened, which makes a gap in the sound. After a stall there is
// one anyway, but the buffer becomes short again only after Forget, which is called when a gap does no harm.
#pragma once
#include <atomic>
#include <chrono>

namespace Vantrel::Sound {

class Reserve {
public:
    using Time = std::chrono::steady_clock::time_point;
    static constexpr int Shortest = 512, Longest = 8192;  // frames

    // Called by the device: Open before it starts, the others on its thread. The first two return the length to use, in
    // frames.
    int Open(Time now);
    int Length(Time now);
    void RunDry(Time now);

    // Makes the buffer short again. Any thread may call this.
    void Forget() { isForgotten_ = true; }

private:
    void Change(int length, Time now);

    int length_ = Shortest;
    Time lastChange_;
    std::atomic<bool> isForgotten_ = false;
};

}  // namespace Vantrel::Sound
