// A device that plays sound: it asks for frames, on a thread of its own, until it is destroyed.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <span>

namespace Vantrel::Sound {

struct Listener {
    int rate;
    // Gives the next frames, left and right in turn, of which the first will be heard after so many nanoseconds.
    std::function<void(std::span<float> into, int64_t delay)> fill;
    std::function<void()> lost;  // the device is gone, or must be opened anew for a longer buffer
};

class Speaker {
public:
    virtual ~Speaker() = default;
};

// The desktop's sound server, which tells how long a sound takes through it, and the sound card itself. Both raise an error
// when there is none.
std::unique_ptr<Speaker> OpenServer(Listener listener);
std::unique_ptr<Speaker> OpenCard(Listener listener);
// Plays to nobody, so that whatever is scheduled still happens.
std::unique_ptr<Speaker> OpenSilence(Listener listener);

}  // namespace Vantrel::Sound
