// Plays clips from memory, immediately. The whole program shares a few sources: the first half plays single sounds in turn,
// each of the others plays a loop. A loop that finds no free source is not heard.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <span>

#include "base/Numbers.h"
#include "sound/Players.h"

namespace Vantrel::Audio {

namespace NativeAudioSystem {

void Initialize(int sources = 4);

void Play(const Sound::Clip& clip, float volume);
void Stop(const Sound::Clip& clip);  // only where it plays as a single sound
// Returns the source that loops the clip until StopLooped, or nothing if no source is free.
std::optional<int> TryPlayLooped(const Sound::Clip& clip, float volume);
void StopLooped(int source);

}  // namespace NativeAudioSystem

// The sound effects of one runtime. Scripts choose the ids. However many loop ids use a clip, it plays in one loop, until
// the last of them has been stopped. At volume 0 the player does nothing at all.
class NativeSfxPlayer {
public:
    explicit NativeSfxPlayer(float volume) : volume_(volume) {}
    NativeSfxPlayer(const NativeSfxPlayer&) = delete;
    ~NativeSfxPlayer();  // stops all its sounds

    void Load(float id, Sound::Clip clip);
    void Play(float id);
    // Plays all of them at the same moment. If there are more sounds than sources, only the last ones are heard.
    void Play(std::span<const float> ids);
    void PlayLooped(float loopId, float id);
    void StopLooped(float loopId);
    int64_t CountLoopIds() const;
    // Stops all loops; the clips stay.
    void Clear();

private:
    struct Loop {
        int source;
        std::set<float, FloatOrder> loopIds;  // the loop goes on while there are any
    };
    float volume_;
    std::map<float, Sound::Clip, FloatOrder> clips_;
    std::map<float, Loop, FloatOrder> loops_;  // by the clip's id; no more than there are sources
};

}  // namespace Vantrel::Audio
