// Mixes all sounds. The main thread sends voices and changes through a lock-free queue; the sound device's thread renders.
// Memory is allocated and freed on the main thread only.
#pragma once
#include <atomic>
#include <cstdint>
#include <limits>
#include <memory>
#include <span>

#include "sound/Samples.h"

namespace Vantrel::Sound {

constexpr int64_t AtOnce = std::numeric_limits<int64_t>::min();

// Voices are ended and changed by channel. Any number of voices may share one. Channel numbers are never reused.
using Channel = int;
Channel NewChannel();

// One playback of some samples. Times are counted in frames of the mixer.
struct Voice {
    std::shared_ptr<const Samples> samples;
    int64_t at = AtOnce;
    double position = 0;  // where playback starts in the samples, in frames
    double speed = 1;
    float volume = 1;
    double loopFrom = -1;  // where playback continues after the end, in frames; below 0 it does not loop
    // If it or its samples come late, the voice starts where it would be by now, instead of at `position`.
    bool keepsTime = false;
    Channel group = 0;  // a second channel that ends and changes it
};

class Mixer {
public:
    explicit Mixer(int rate) : rate_(rate) {}
    Mixer(const Mixer&) = delete;
    ~Mixer();

    int Rate() const { return rate_; }
    int64_t ToFrames(int64_t nanoseconds) const;

    // For the main thread.
    void Play(Channel channel, Voice voice);
    // Fades to silence from frame `at` on, over `length` frames; without a length just long enough not to click.
    void End(Channel channel, int64_t at = AtOnce, int64_t length = 0);
    void SetVolume(Channel channel, float volume);
    // Counts the voices that are playing or still to come, and the changes that are not applied yet.
    int CountPending();

    // For the sound device's thread: renders the next frames, left and right in turn.
    void Render(std::span<float> into);
    // Moves all voices on as if this many frames had been heard.
    void Skip(int64_t frames);
    int64_t Rendered() const { return rendered_.load(std::memory_order_acquire); }

private:
    // Glides to a value in equal steps.
    struct Ramp {
        float value = 1, target = 1, step = 0;
        void Go(float to, int64_t frames);
        float Next();
    };
    struct Playback {
        Ramp volume, fade;
        int64_t endAt = std::numeric_limits<int64_t>::max(), endLength = 0;
        bool begun = false, ending = false;
    };
    enum class Kind { Play, End, SetVolume };
    struct Command {
        Kind kind;
        Channel channel;
        Voice voice;
        int64_t at = 0, length = 0;
        float volume = 0;
        Playback playback;
        Command* next = nullptr;
    };
    // A lock-free queue: several threads may put, one takes. Commands are taken in the order in which they were put.
    class Mailbox {
    public:
        void Put(Command* command);
        Command* TakeAll();

    private:
        std::atomic<Command*> last_ = nullptr;
    };

    void Send(Command command);
    void FreeSpent();
    void Receive();
    void AddAll(std::span<float> into);
    bool Add(Command& playing, std::span<float> into, int64_t begin);
    void Limit(std::span<float> into);
    float LeadTo(std::span<float> into, size_t crest) const;

    int rate_;
    int pending_ = 0;
    bool isSkipping_ = false;
    Mailbox sent_, spent_;
    Command* playing_ = nullptr;
    std::atomic<int64_t> rendered_ = 0;
    float loudness_ = 0;  // the sum is divided by it if it is more than 1
    int waiting_ = 0;     // frames until it sinks
};

}  // namespace Vantrel::Sound
