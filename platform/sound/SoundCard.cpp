#include <SDL.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "sound/Speaker.h"

namespace Vantrel::Sound {

namespace {

using std::chrono::steady_clock;

class Card final : public Speaker {
public:
    explicit Card(const Listener& listener) : listener_(listener) {
        auto half = static_cast<uint16_t>(length_ / 2);  // one half plays while the other waits
        SDL_AudioSpec wanted{.freq = listener_.rate, .format = AUDIO_F32SYS, .channels = 2, .samples = half};
        SDL_AudioSpec obtained{};
        wanted.userdata = this;
        wanted.callback = [](void* card, Uint8* into, int bytes) {
            static_cast<Card*>(card)->Fill({reinterpret_cast<float*>(into), static_cast<size_t>(bytes) / sizeof(float)});
        };
        // Without a named driver, the library would also look for sound servers, and wait for one that hangs.
        const char* driver = std::getenv("SDL_AUDIODRIVER");
        if (!driver && !std::filesystem::exists("/dev/snd")) throw Error("There is no sound card");
        if (SDL_AudioInit(driver ? driver : "alsa") != 0) throw Error(SDL_GetError());
        device_ = SDL_OpenAudioDevice(nullptr, 0, &wanted, &obtained, SDL_AUDIO_ALLOW_SAMPLES_CHANGE);
        if (device_ == 0) {
            std::string reason = SDL_GetError();
            SDL_AudioQuit();
            throw Error(reason);
        }
        SDL_PauseAudioDevice(device_, 0);
    }
    ~Card() override {
        SDL_CloseAudioDevice(device_);
        SDL_AudioQuit();
    }

private:
    // The card does not report its delay, so this assumes two buffers: one plays while the next one waits.
    void Fill(std::span<float> into) {
        std::chrono::nanoseconds twoBuffers(static_cast<int64_t>(into.size()) * 1'000'000'000 / listener_.rate);
        listener_.fill(into, twoBuffers.count());
        auto now = steady_clock::now();
        if (now - std::exchange(lastFill_, now) > twoBuffers) listener_.reserve.RunDry(now);
        // Reopen the card for another buffer length, which cannot change while it is open. An unplugged card goes on asking
        // for sound, and must be given up too.
        bool isGone = SDL_GetAudioDeviceStatus(device_) == SDL_AUDIO_STOPPED;
        if (isGone || listener_.reserve.Length(now) != length_) listener_.lost();
    }

    Listener listener_;
    steady_clock::time_point lastFill_ = steady_clock::now();
    int length_ = listener_.reserve.Open(lastFill_);
    SDL_AudioDeviceID device_ = 0;
};

class Silence final : public Speaker {
public:
    explicit Silence(const Listener& listener) : listener_(listener), thread_([this] { Run(); }) {}
    ~Silence() override {
        ending_ = true;
        thread_.join();
    }

private:
    void Run() {
        float unheard[1024];
        for (auto next = steady_clock::now(); !ending_;) {
            listener_.fill(unheard, 0);
            next += std::chrono::nanoseconds(512LL * 1'000'000'000 / listener_.rate);
            std::this_thread::sleep_until(next);
        }
    }

    Listener listener_;
    std::atomic<bool> ending_ = false;
    std::thread thread_;
};

}  // namespace

std::unique_ptr<Speaker> OpenCard(const Listener& listener) { return std::make_unique<Card>(listener); }
std::unique_ptr<Speaker> OpenSilence(const Listener& listener) { return std::make_unique<Silence>(listener); }

}  // namespace Vantrel::Sound
