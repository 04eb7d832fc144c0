#include "sound/Output.h"

#include <chrono>
#include <thread>

#include "base/Frame.h"
#include "base/Log.h"
#include "sound/Pacer.h"
#include "sound/Speaker.h"

namespace Vantrel::Sound {

namespace {

struct Output {
    explicit Output(int rate) : mixer(rate) {}
    virtual ~Output() = default;
    virtual int64_t Now() const = 0;

    Mixer mixer;
    std::shared_ptr<Track> lastTrack;
};

// Whatever plays the sound, the audio clock is the steady clock.
struct Heard final : Output {
    Heard() : Output(48000) { Open(); }
    void Open() {
        Listener listener{mixer.Rate(),
            [this](std::span<float> into, int64_t delay) { pacer.Fill(into, Now() + delay); },
            [] { Frame::Post(OpenAnew); }};
        speaker = nullptr;
        try {
            try {
                speaker = OpenServer(listener);
            } catch (const Error&) {  // then the card may be free
                speaker = OpenCard(listener);
            }
        } catch (const Error& error) {
            Log(LogLevel::Warning, std::string("No sound: ") + error.what());
            speaker = OpenSilence(listener);
        }
    }
    static void OpenAnew();
    int64_t Now() const override { return (std::chrono::steady_clock::now() - start) / std::chrono::nanoseconds(1); }

    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
    Pacer pacer{mixer};
    std::unique_ptr<Speaker> speaker;
};

struct ByHand final : Output {
    using Output::Output;
    int64_t Now() const override { return mixer.Rendered() * 1'000'000'000 / mixer.Rate(); }
};

[[clang::no_destroy]] std::unique_ptr<Output> output;

void Heard::OpenAnew() {
    if (auto* heard = dynamic_cast<Heard*>(output.get())) heard->Open();
}

Output& Current() {
    if (!output) output = std::make_unique<Heard>();
    return *output;
}

}  // namespace

Mixer& GetMixer() { return Current().mixer; }
int64_t Now() { return Current().Now(); }
std::shared_ptr<Track> OpenTrack(const std::string& path) {
    Output& current = Current();
    auto& last = current.lastTrack;
    int rate = current.mixer.Rate();
    if (!last || !last->IsOf(path, rate)) last = std::make_shared<Track>(path, rate);
    // When time moves by hand, it stands still while a file is decoded.
    while (dynamic_cast<ByHand*>(&current) && !last->GetSamples()->IsWhole()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return last;
}
void OpenByHand(int rate) { output = std::make_unique<ByHand>(rate); }
bool IsOpen() { return output != nullptr; }
void Close() { output.reset(); }

}  // namespace Vantrel::Sound
