// Players that start sounds at exact moments of the audio clock, whatever the frame rate. AudioUtils::GetSyncPoint converts
// times of the app's clock into such moments.
#pragma once
#include "Audio/AudioUtils.h"
#include "sound/Players.h"

namespace Vantrel::Audio {

// Effects of a running level, and loops between two moments.
class SfxPlayer : public Sound::ScheduledPlayer {
public:
    using ScheduledPlayer::ScheduledPlayer;

    // Drops the sound if the same clip is played less than `distance` seconds before or after it.
    void Add(float id, int64_t startTime, float distance) { ScheduledPlayer::Add(id, startTime, ToNanoseconds(distance)); }
};

// Music from a file.
class BgmPlayer : public Sound::MusicPlayer {
public:
    using MusicPlayer::MusicPlayer;
    // Returns null for a file that cannot be played, and logs the error.
    static std::unique_ptr<BgmPlayer> Create(const std::string& path, Options options);

    void Fade(float seconds) { MusicPlayer::Fade(ToNanoseconds(seconds)); }
};

}  // namespace Vantrel::Audio
