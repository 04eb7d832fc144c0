// Adds up all that sounds. The main thread hands over voices and changes through a queue without locks; the thread of the
// sound card renders. Whatever needs memory is made and freed on the main thread.
#pragma once
#include <atomic>
#include <cstdint>
#include <limits>
#include <memory>
#include <span>

#include "sound/Samples.h"

namespace Vantrel::Sound {

constexpr int64_t AtOnce = std::numeric_limits<int64_t>::min();

// Voices are ended and changed by channel. Any number may share one. No channel is ever given out again.
using Channel = int;
Channel NewChannel();

// One sounding of some samples. Times are counted in frames of the mixer.
struct Voice {
    std::shared_ptr<const Samples> samples;
    int64_t at = AtOnce;
    double position = 0;  // in the samples, in frames, of what sounds first
    double speed = 1;
    float volume = 1;
    double loopFrom = -1;  // where the sound goes on after its end; below 0 it ends there
    // A voice that comes late, or whose samples do, joins in where it would be by now. Others begin late.
    bool keepsTime = false;
    Channel group = 0;  // a second channel that it listens to
};

class Mixer {
public:
    explicit Mixer(int rate) : rate_(rate) {}
    Mixer(const Mixer&) = delete;
    ~Mixer();

    int Rate() const { return rate_; }
    int64_t FramesAt(int64_t nanoseconds) const;

    // For the main thread.
    void Play(Channel channel, Voice voice);
    // Fades to silence from the given frame on; without a length just long enough not to click.
    void End(Channel channel, int64_t at = AtOnce, int64_t length = 0);
    void SetVolume(Channel channel, float volume);
    // How much it has to think of: voices that sound or are still to come, and changes that have not arrived.
    int CountPending();

    // For whoever hears: gives the next frames, left and right in turn.
    void Render(std::span<float> into);
    // All goes on as if so many frames had been heard.
    void Skip(int64_t frames);
    int64_t Rendered() const { return rendered_.load(std::memory_order_acquire); }

private:
    // Glides to a value in equal steps.
    struct Ramp {
        float value = 1, target = 1, step = 0;
        void Go(float to, int64_t frames);
        float Next();
    };
    struct Sounding {
        Ramp volume, presence;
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
        Sounding sounding;
        Command* next = nullptr;
    };
    // Several may put, one takes; what is taken comes in the order in which it was put.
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

    int rate_;
    int pending_ = 0;
    Mailbox sent_, spent_;
    Command* playing_ = nullptr;
    std::atomic<int64_t> rendered_ = 0;
    float loudness_ = 0;
};

}  // namespace Vantrel::Sound
