#include <SDL.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "base/Error.h"
#include "sound/Speaker.h"

namespace Vantrel::Sound {

namespace {

using std::chrono::steady_clock;

// How much the card is given at a time, in frames: little, so that a tap is heard at once, and twice as much after each time
// that it ran dry. Its next opening keeps to it.
constexpr uint16_t LongestBuffer = 4096;
std::atomic<uint16_t> bufferLength = 256;

class Card final : public Speaker {
public:
    explicit Card(Listener listener) : listener_(std::move(listener)) {
        SDL_AudioSpec wanted{.freq = listener_.rate, .format = AUDIO_F32SYS, .channels = 2, .samples = bufferLength};
        SDL_AudioSpec got{};
        wanted.userdata = this;
        wanted.callback = [](void* card, Uint8* into, int bytes) {
            static_cast<Card*>(card)->Fill({reinterpret_cast<float*>(into), static_cast<size_t>(bytes) / sizeof(float)});
        };
        // The library would look for one in many places, and then take a tenth of a second to give up.
        if (!std::getenv("SDL_AUDIODRIVER") && !std::filesystem::exists("/dev/snd")) throw Error("There is no sound card");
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
        std::chrono::nanoseconds twoBuffers(static_cast<int64_t>(into.size()) * 1'000'000'000 / listener_.rate);
        listener_.fill(into, twoBuffers.count());
        auto now = steady_clock::now();
        if (now - std::exchange(latest_, now) > twoBuffers && now > opened_ + std::chrono::seconds(1)) Lengthen();
    }
    // The length of an open card's buffer is fixed, so it is opened anew.
    void Lengthen() {
        if (std::exchange(isTooShort_, true) || bufferLength >= LongestBuffer) return;
        bufferLength = static_cast<uint16_t>(bufferLength * 2);
        listener_.lost();
    }

    Listener listener_;
    SDL_AudioDeviceID device_ = 0;
    steady_clock::time_point opened_ = steady_clock::now(), latest_ = opened_;
    bool isTooShort_ = false;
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

std::unique_ptr<Speaker> OpenCard(Listener listener) { return std::make_unique<Card>(std::move(listener)); }
std::unique_ptr<Speaker> OpenSilence(Listener listener) { return std::make_unique<Silence>(std::move(listener)); }

}  // namespace Vantrel::Sound
