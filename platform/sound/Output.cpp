#include "sound/Output.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "base/Log.h"
#include "sound/Pacer.h"
#include "sound/Speaker.h"

namespace Vantrel::Sound {

namespace {

using std::chrono::steady_clock;

struct Output {
    explicit Output(int rate) : mixer(rate) {}
    virtual ~Output() = default;
    virtual int64_t Now() const = 0;

    Mixer mixer;
    std::shared_ptr<Track> lastTrack;
};

// The audio clock is the steady clock, whichever device plays. A thread of its own opens the device, since that may take a
// while, and opens another one when that is lost. While there is none, the mixer plays into silence.
struct Heard final : Output {
    Heard() : Output(48000) {}
    int64_t Now() const override { return (steady_clock::now() - start) / std::chrono::nanoseconds(1); }

    void KeepSpeaker(const std::stop_token& ending) {
        while (!ending.stop_requested()) {
            speaker = nullptr;  // a card can be open only once
            isLost = false;
            auto next = steady_clock::time_point::max();
            try {
                speaker = Open();
                isSilent = false;
            } catch (const Error& error) {
                if (!std::exchange(isSilent, true)) Log(LogLevel::Warning, std::string("No sound: ") + error.what());
                speaker = OpenSilence(listener);
                next = steady_clock::now() + std::chrono::seconds(3);
            }
            std::unique_lock lock(mutex);
            change.wait_until(lock, ending, next, [this] { return isLost; });
        }
    }
    // Once there has been a sound server, never open the card itself: the server will come back and need the card.
    std::unique_ptr<Speaker> Open() {
        try {
            auto server = OpenServer(listener);
            hasServer = true;
            return server;
        } catch (const NoAnswer&) {
            hasServer = true;
            throw;
        } catch (const Error&) {
            if (hasServer) throw;
            return OpenCard(listener);
        }
    }
    void Fill(std::span<float> into, std::optional<int64_t> delay) {
        if (delay) pacer.Fill(into, Now() + *delay);
        else pacer.Break(into);
    }
    void ReportLoss() {
        std::lock_guard lock(mutex);
        isLost = true;
        change.notify_one();
    }

    steady_clock::time_point start = steady_clock::now();
    Pacer pacer{mixer};
    Reserve reserve;
    Listener listener{mixer.Rate(), std::bind_front(&Heard::Fill, this), [this] { ReportLoss(); }, reserve};

    std::mutex mutex;
    std::condition_variable_any change;
    bool isLost = false, isSilent = false, hasServer = false;
    std::unique_ptr<Speaker> speaker;
    std::jthread keeper{[this](const std::stop_token& ending) { KeepSpeaker(ending); }};
};

struct ByHand final : Output {
    using Output::Output;
    int64_t Now() const override { return mixer.Rendered() * 1'000'000'000 / mixer.Rate(); }
};

[[clang::no_destroy]] std::unique_ptr<Output> output;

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
    if (!last || !last->Matches(path, rate)) last = std::make_shared<Track>(path, rate);
    // When tests render by hand, wait until the file is decoded.
    while (dynamic_cast<ByHand*>(&current) && !last->GetSamples()->IsWhole()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return last;
}
void ForgetStalls() {
    if (auto* heard = dynamic_cast<Heard*>(output.get())) heard->reserve.Forget();
}
void OpenByHand(int rate) { output = std::make_unique<ByHand>(rate); }
bool IsOpen() { return output != nullptr; }
void Close() { output.reset(); }

}  // namespace Vantrel::Sound
