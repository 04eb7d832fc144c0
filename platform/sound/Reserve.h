// How much sound a device is given ahead: little, so that a tap is heard at once, and twice as much after each time that it
// ran dry. Each change opens the device anew, which is a gap in what sounds: after a stall there is one already, and it is
// little again only when somebody says that a gap does no harm.
#pragma once
#include <atomic>
#include <chrono>

namespace Vantrel::Sound {

class Reserve {
public:
    using Time = std::chrono::steady_clock::time_point;
    static constexpr int Shortest = 512, Longest = 8192;  // frames

    // For the device that is open, on its thread.
    int Open(Time now);
    int Length(Time now);
    void RunDry(Time now);

    // What has happened so far counts no more. Any thread may call this.
    void Forget() { isForgotten_ = true; }

private:
    void Change(int length, Time now);

    int length_ = Shortest;
    Time changed_;
    std::atomic<bool> isForgotten_ = false;
};

}  // namespace Vantrel::Sound
