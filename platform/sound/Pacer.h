// Keeps what a sound device plays in step with the steady clock: each frame of the mixer is heard when the clock says so,
// whatever the device does. Its own clock runs a little fast or slow, so the sound is stretched by as much, far below what
// can be heard. And at times it runs dry: what was to be heard meanwhile is over then, and the sound goes on where it would
// be by now.
//
//     device.onWanted = [&](std::span<float> frames, int64_t delay) { pacer.Fill(frames, clock.Now() + delay); };
#pragma once
#include <vector>

#include "sound/Mixer.h"

namespace Vantrel::Sound {

class Pacer {
public:
    explicit Pacer(Mixer& mixer);
    Pacer(const Pacer&) = delete;

    // Gives the device's next frames, left and right in turn. The first of them will be heard at this moment: nanoseconds
    // on the clock on which the mixer's first frame is 0. The moment may be off by a few milliseconds either way.
    void Fill(std::span<float> into, int64_t heardAt);
    // Gives silence, after which the sound goes on where it is by then.
    void Break(std::span<float> into);

private:
    double Position() const;  // the mixer's frame that is given next
    double FindBreak(double behind);
    void Steer(double behind, double seconds);
    void Stretch(std::span<float> into);

    Mixer& mixer_;
    std::vector<float> window_;  // frames of the mixer around the next one
    int64_t held_ = 0;           // how many there are
    double part_ = 0;            // how far the next one lies behind a whole frame

    std::array<double, 4> latest_{};  // how far the sound was behind at the latest calls, in frames
    int sinceBreak_ = -1;             // calls; none before the first
    double lag_ = 0;                  // as the latest, smoothed, in seconds
    double drift_ = 0, speed_ = 1;
    float presence_ = 0;  // sound comes in softly after a break
};

}  // namespace Vantrel::Sound
