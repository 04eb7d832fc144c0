// Keeps what a sound device plays in step with the steady clock: each frame of the mixer is heard when the clock says so,
// whatever the device does. Its own clock runs a little fast or slow, so the sound is stretched by as much, far below what
// can be heard. At times the device runs dry: the sound then skips what should have been heard meanwhile.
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

    // Renders the device's next frames, left and right in turn. The first of them will be heard at `heardAt`, in nanoseconds
    // on the clock on which the mixer's first frame is 0. That may be off by a few milliseconds either way.
    void Fill(std::span<float> into, int64_t heardAt);
    // Renders silence. Afterwards the sound goes on where it should be by then.
    void Break(std::span<float> into);

private:
    double Position() const;  // the mixer's frame that is played next
    double FindBreak(double behind);
    void Steer(double behind, double seconds);
    void Stretch(std::span<float> into);

    Mixer& mixer_;
    std::vector<float> window_;  // frames of the mixer around the next one
    int64_t windowFrames_ = 0;   // how many frames it holds
    double fraction_ = 0;        // how far the next frame lies behind a whole one, from 0 to 1

    std::array<double, 4> latest_{};  // how far the sound was behind at the latest calls, in frames
    int sinceBreak_ = -1;             // calls since the last break; -1 at the start and after Break
    double lag_ = 0;                  // how far the sound is behind, smoothed, in seconds
    double drift_ = 0, speed_ = 1;
    float fade_ = 0;  // fades the sound in after a break
};

}  // namespace Vantrel::Sound
