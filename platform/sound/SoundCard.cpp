#include <SDL.h>

#include <chrono>
#include <thread>

#include "base/Error.h"
#include "sound/Speaker.h"

namespace Vantrel::Sound {

namespace {

class Card final : public Speaker {
public:
    explicit Card(Listener listener) : listener_(std::move(listener)) {
        SDL_AudioSpec wanted{.freq = listener_.rate, .format = AUDIO_F32SYS, .channels = 2, .samples = 256};
        SDL_AudioSpec got{};
        wanted.userdata = this;
        wanted.callback = [](void* card, Uint8* into, int bytes) {
            static_cast<Card*>(card)->Fill({reinterpret_cast<float*>(into), static_cast<size_t>(bytes) / sizeof(float)});
        };
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) throw Error(SDL_GetError());
        device_ = SDL_OpenAudioDevice(nullptr, 0, &wanted, &got, SDL_AUDIO_ALLOW_SAMPLES_CHANGE);
        if (device_ == 0) {
            std::string reason = SDL_GetError();
            SDL_QuitSubSystem(SDL_INIT_AUDIO);
            throw Error(reason);
        }
        SDL_PauseAudioDevice(device_, 0);
    }
    ~Card() override {
        SDL_CloseAudioDevice(device_);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

private:
    // Nobody tells how long it takes: one buffer sounds while the next one waits.
    void Fill(std::span<float> into) {
        listener_.fill(into, static_cast<int64_t>(into.size()) * 1'000'000'000 / listener_.rate);
    }

    Listener listener_;
    SDL_AudioDeviceID device_ = 0;
};

class Silence final : public Speaker {
public:
    explicit Silence(Listener listener) : listener_(std::move(listener)), thread_([this] { Run(); }) {}
    ~Silence() override {
        ending_ = true;
        thread_.join();
    }

private:
    void Run() {
        float unheard[1024];
        for (auto next = std::chrono::steady_clock::now(); !ending_;) {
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

std::unique_ptr<Speaker> OpenCard(Listener listener) { return std::make_unique<Card>(std::move(listener)); }
std::unique_ptr<Speaker> OpenSilence(Listener listener) { return std::make_unique<Silence>(std::move(listener)); }

}  // namespace Vantrel::Sound
