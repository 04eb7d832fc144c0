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
    // Fills in the next frames, left and right in turn. The first of them will be heard in `delay` nanoseconds. Without a
    // delay, which means that it is unknown, fills in silence.
    std::function<void(std::span<float> into, std::optional<int64_t> delay)> fill;
    std::function<void()> lost;  // called when the device is gone, or must be reopened for another buffer length
    Reserve& reserve;
};

class Speaker {
public:
    virtual ~Speaker() = default;
};

// The desktop's sound server, which reports its delay, and the sound card itself. Both functions throw if there is none.
std::unique_ptr<Speaker> OpenServer(const Listener& listener);
std::unique_ptr<Speaker> OpenCard(const Listener& listener);
// Discards the sound, but asks for it at the right speed, so that time goes on for the mixer.
std::unique_ptr<Speaker> OpenSilence(const Listener& listener);

// There is a sound server, but it has not answered for a second.
struct NoAnswer final : Error {
    NoAnswer() : Error("the sound server does not answer") {}
};

}  // namespace Vantrel::Sound
