#include "sound/Output.h"

#include <SDL.h>

#include <chrono>
#include <thread>

#include "base/Log.h"

namespace Vantrel::Sound {

namespace {

constexpr int Rate = 48000, BufferFrames = 512;

int64_t SteadyNanoseconds() {
    return std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(1);
}

// Tells from the steady clock what is being heard. Buffers are asked for in an unsteady rhythm, so the distance between
// the two clocks is averaged: quickly at first, then slowly. How fast the card's clock drifts from the other is learnt too.
class HeardClock {
public:
    // For each buffer: the frame that it begins with will be heard when so many frames more have sounded.
    void Update(int64_t nextFrame, int64_t latency, int rate) {
        double measured = static_cast<double>(nextFrame - latency) * 1e9 / rate - static_cast<double>(SteadyNanoseconds());
        double expected = static_cast<double>(distance_.load(std::memory_order_relaxed)) + drift_;
        double error = measured - expected;
        if (std::abs(error) > 1e8) {  // the card stood still, or this is the first measure
            expected = measured;
            error = drift_ = measures_ = 0;
        }
        drift_ += error * 0.0004;
        double share = std::max(1.0 / ++measures_, 0.03);
        distance_.store(static_cast<int64_t>(expected + error * share), std::memory_order_relaxed);
    }
    int64_t Now() const { return SteadyNanoseconds() + distance_.load(std::memory_order_relaxed); }

private:
    std::atomic<int64_t> distance_ = 0;
    double drift_ = 0;  // with each buffer
    int measures_ = 0;
};

struct Output {
    explicit Output(int rate) : mixer(rate) {}
    virtual ~Output() = default;
    virtual int64_t Now() const = 0;

    Mixer mixer;
    std::shared_ptr<Track> lastTrack;
};

struct Card final : Output {
    Card() : Output(Rate) {
        SDL_AudioSpec wanted{.freq = Rate, .format = AUDIO_F32SYS, .channels = 2, .samples = BufferFrames};
        SDL_AudioSpec got{};
        wanted.userdata = this;
        wanted.callback = [](void* card, Uint8* into, int bytes) {
            static_cast<Card*>(card)->Fill({reinterpret_cast<float*>(into), static_cast<size_t>(bytes) / sizeof(float)});
        };
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) throw Error(SDL_GetError());
        device = SDL_OpenAudioDevice(nullptr, 0, &wanted, &got, SDL_AUDIO_ALLOW_SAMPLES_CHANGE);
        if (device == 0) {
            std::string reason = SDL_GetError();
            SDL_QuitSubSystem(SDL_INIT_AUDIO);
            throw Error(reason);
        }
        latency = 2 * got.samples;  // one buffer sounds while the next one waits
        clock.Update(0, latency, Rate);
        SDL_PauseAudioDevice(device, 0);
    }
    ~Card() override {
        SDL_CloseAudioDevice(device);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    void Fill(std::span<float> into) {
        clock.Update(mixer.Rendered(), latency, Rate);
        mixer.Render(into);
    }
    int64_t Now() const override { return clock.Now(); }

    SDL_AudioDeviceID device = 0;
    int64_t latency = 0;
    HeardClock clock;
};

struct SilentCard final : Output {
    SilentCard() : Output(Rate), thread([this] { Run(); }) {}
    ~SilentCard() override {
        ending = true;
        thread.join();
    }
    void Run() {
        float unheard[BufferFrames * 2];
        while (!ending) {
            mixer.Render(unheard);
            auto due = std::chrono::nanoseconds(mixer.Rendered() * 1'000'000'000 / Rate);
            std::this_thread::sleep_until(start + due);
        }
    }
    int64_t Now() const override { return (std::chrono::steady_clock::now() - start) / std::chrono::nanoseconds(1); }

    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
    std::atomic<bool> ending = false;
    std::thread thread;
};

struct ByHand final : Output {
    using Output::Output;
    int64_t Now() const override { return mixer.Rendered() * 1'000'000'000 / mixer.Rate(); }
};

[[clang::no_destroy]] std::unique_ptr<Output> output;

Output& Current() {
    if (!output) {
        try {
            output = std::make_unique<Card>();
        } catch (const Error& error) {
            Log(LogLevel::Warning, std::string("No sound: ") + error.what());
            output = std::make_unique<SilentCard>();
        }
    }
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
