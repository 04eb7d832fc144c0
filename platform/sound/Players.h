// Three players for different kinds of sound. All use the same mixer and its audio clock (Output.h): a sound scheduled for a
// moment is heard at that moment, whatever the frame rate. Main thread only.
//
//   ClipPlayer       clips from memory, at once, on numbered sources
//   ScheduledPlayer  clips at given moments, and loops between two of them
//   MusicPlayer      a file from a given moment on
#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Numbers.h"
#include "sound/Mixer.h"
#include "sound/Track.h"

namespace Vantrel::Sound {

// The rate to report as the sound hardware's. Callers prepare their clips at the other one of 44100 and 48000, so this
// returns the one at which the mixer does not run: then nothing is converted during playback.
int HardwareRate();

// A sound in memory, shared by all that play it.
using Clip = std::shared_ptr<const Samples>;
// The file holds interleaved stereo samples of 16 bits, little-endian, without a header. An empty file is silence.
Clip LoadClip(const std::string& path, int rate);

class ClipPlayer {
public:
    explicit ClipPlayer(int sources);
    ClipPlayer(const ClipPlayer&) = delete;
    ~ClipPlayer();

    int SourceCount() const { return static_cast<int>(sources_.size()); }
    static Clip Load(std::string_view samples, int rate) { return std::make_shared<Samples>(rate, samples); }
    // Replaces what the source was playing.
    void Play(const Clip& clip, int source, float volume, bool loop = false);
    void Stop(int source);

private:
    std::vector<Channel> sources_;
};

// Ids are floats, since scripts choose them.
class ScheduledPlayer {
public:
    explicit ScheduledPlayer(float volume) : volume_(volume), channel_(NewChannel()) {}
    ScheduledPlayer(const ScheduledPlayer&) = delete;
    ~ScheduledPlayer() { Stop(); }

    void Load(float id, Clip clip) { clips_[id] = std::move(clip); }
    void Start() { started_ = true; }
    void Stop();  // ends everything that is playing or still to come

    // Does nothing if the same clip is already scheduled less than `spacing` before or after. If `at` is just past, the clip
    // plays at once; if it is longer past, not at all. Times are in nanoseconds.
    void Add(float id, int64_t at, int64_t spacing);
    void LoopStart(float loopId, float id, int64_t at);
    void LoopEnd(float loopId, int64_t at);
    // Forgets scheduled moments and loops that are long past, and returns how many are left.
    int64_t CountKept();

private:
    struct Loop {
        Channel channel;
        int64_t end = std::numeric_limits<int64_t>::max();
    };

    float volume_;
    bool started_ = false;
    Channel channel_;
    std::map<float, Clip, FloatOrder> clips_;
    std::map<float, std::set<int64_t>, FloatOrder> moments_;  // of each clip
    std::map<float, Loop, FloatOrder> loops_;
};

class MusicPlayer {
public:
    struct Options {
        int64_t at = 0;       // when `position` is heard
        float position = 0;   // in the file, seconds
        float speed = 1;      // pitch follows
        float volume = 1;
        bool loop = false;
        float loopPosition = 0;  // where a loop goes on after the end, seconds
        // If it comes late, the music starts where it would be by now, instead of at `position`.
        bool precise = false;
    };
    // Decoding begins at once. Fails when the file cannot be opened.
    MusicPlayer(const std::string& path, Options options);
    MusicPlayer(const MusicPlayer&) = delete;
    ~MusicPlayer() { Stop(); }

    void Start();
    void Stop();
    void SetVolume(float volume);
    void Fade(int64_t nanoseconds);  // to silence

private:
    std::shared_ptr<Track> track_;
    Options options_;
    Channel channel_;
};

}  // namespace Vantrel::Sound
