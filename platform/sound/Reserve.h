// How much sound a device is given ahead: little, so that a tap is heard at once, and twice as much after each time that it
// ran dry. After a quiet time it is half as much again; where that proves too little, the next quiet time is twice as long.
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
    static constexpr std::chrono::seconds QuietTime{10};
    void Change(int length, Time now);

    int length_ = Shortest;
    std::chrono::seconds quietTime_ = QuietTime;
    Time changed_;
    bool isShortened_ = false;
    std::atomic<bool> isForgotten_ = false;
};

}  // namespace Vantrel::Sound
