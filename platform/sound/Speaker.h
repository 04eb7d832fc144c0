// A device that plays sound: it asks for frames, on a thread of its own, until it is destroyed.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <span>

#include "base/Error.h"
#include "sound/Reserve.h"

namespace Vantrel::Sound {

struct Listener {
    int rate;
    // Gives the next frames, left and right in turn, of which the first will be heard after so many nanoseconds; silence
    // while nobody knows when that is.
    std::function<void(std::span<float> into, std::optional<int64_t> delay)> fill;
    std::function<void()> lost;  // the device is gone, or must be opened anew for another length of its buffer
    Reserve& reserve;
};

class Speaker {
public:
    virtual ~Speaker() = default;
};

// The desktop's sound server, which tells how long a sound takes through it, and the sound card itself. Both raise an error
// when there is none.
std::unique_ptr<Speaker> OpenServer(const Listener& listener);
std::unique_ptr<Speaker> OpenCard(const Listener& listener);
// Plays to nobody, so that whatever is scheduled still happens.
std::unique_ptr<Speaker> OpenSilence(const Listener& listener);

// There is a sound server, but it says nothing for a second.
struct NoAnswer final : Error {
    NoAnswer() : Error("the sound server does not answer") {}
};

}  // namespace Vantrel::Sound
