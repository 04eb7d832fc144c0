// Sounds that are heard at once, from clips in memory. A few sources are shared by the whole program: the first half takes
// single sounds in turn, the others each hold a loop. What finds no source is not heard.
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
void Stop(const Sound::Clip& clip);  // where it sounds once
// Gives the source that loops the clip, until it is stopped; nothing when none is free.
std::optional<int> TryPlayLooped(const Sound::Clip& clip, float volume);
void StopLooped(int source);

}  // namespace NativeAudioSystem

// The effects of one runtime. Scripts choose the ids. A clip loops once, however many ask for it, until the last of them
// has stopped it. Without volume the player does nothing at all.
class NativeSfxPlayer {
public:
    explicit NativeSfxPlayer(float volume) : volume_(volume) {}
    NativeSfxPlayer(const NativeSfxPlayer&) = delete;
    ~NativeSfxPlayer();  // nothing of it is heard any more

    void Load(float id, Sound::Clip clip);
    void Play(float id);
    // At the same moment. Each takes the place of one before it, so of very many only the last are heard.
    void Play(std::span<const float> ids);
    void PlayLooped(float loopId, float id);
    void StopLooped(float loopId);
    int64_t CountLoopIds() const;
    // Stops all loops; the clips stay.
    void Clear();

private:
    struct Loop {
        int source;
        std::set<float, FloatOrder> ids;  // it goes on while there are any
    };
    float volume_;
    std::map<float, Sound::Clip, FloatOrder> clips_;
    std::map<float, Loop, FloatOrder> loops_;  // by clip: as many as there are sources
};

}  // namespace Vantrel::Audio
