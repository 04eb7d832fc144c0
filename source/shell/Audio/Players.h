// Sounds at exact moments of the audio clock, which no frame rate disturbs. AudioUtils::GetSyncPoint turns times of the app
// into such moments.
#pragma once
#include "Audio/AudioUtils.h"
#include "sound/Players.h"

namespace Vantrel::Audio {

// Effects of a running level, and loops between two moments.
class SfxPlayer : public Sound::ScheduledPlayer {
public:
    using ScheduledPlayer::ScheduledPlayer;

    // Drops what comes less than `distance` seconds before or after the same clip.
    void Add(float id, int64_t startTime, float distance) { ScheduledPlayer::Add(id, startTime, ToNanoseconds(distance)); }
};

// Music from a file.
class BgmPlayer : public Sound::MusicPlayer {
public:
    using MusicPlayer::MusicPlayer;
    // Null for a file that cannot be played, with a word in the log.
    static std::unique_ptr<BgmPlayer> Create(const std::string& path, Options options);

    void Fade(float seconds) { MusicPlayer::Fade(ToNanoseconds(seconds)); }
};

}  // namespace Vantrel::Audio
