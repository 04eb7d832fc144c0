// Sounds that are heard at once, from clips in memory. A few sources are shared by the whole program: the first half takes
// single sounds in turn, the others each hold a loop. What finds no source is not heard.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>

#include "base/Numbers.h"
#include "sound/Players.h"

namespace Vantrel::Audio {

namespace NativeAudioSystem {

void Initialize(int sources = 4);

void Play(const Sound::Clip& clip, float volume);
// Gives the source that loops the clip, until it is stopped; nothing when none is free.
std::optional<int> TryPlayLooped(const Sound::Clip& clip, float volume);
void StopLooped(int source);

}  // namespace NativeAudioSystem

// The effects of one runtime. Scripts choose the ids. A clip loops once, however many ask for it, until the last of them
// has stopped it. Without volume the player does nothing at all.
class NativeSfxPlayer {
public:
    NativeSfxPlayer(int sampleRate, float volume) : sampleRate_(sampleRate), volume_(volume) {}
    NativeSfxPlayer(const NativeSfxPlayer&) = delete;
    ~NativeSfxPlayer() { Clear(); }

    // The file holds interleaved stereo samples of 16 bits at the player's rate.
    void Load(float id, const std::string& path);
    void Play(float id);
    void PlayLooped(float loopId, float id);
    void StopLooped(float loopId);
    // Stops all loops; the clips stay.
    void Clear();

private:
    struct Effect {
        Sound::Clip clip;
        std::set<float, FloatOrder> loopIds;  // it loops while there are any
        int source = 0;
    };
    int sampleRate_;
    float volume_;
    std::map<float, Effect, FloatOrder> effects_;
};

}  // namespace Vantrel::Audio
