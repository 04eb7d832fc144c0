// What every player needs to know of the sound output: its clock, the rate at which clips are prepared, and which files
// can be played at all.
#pragma once
#include <cstdint>

#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Audio {

// The app's clock and the audio clock, read at the same moment: needed whenever scheduled sound starts or resumes.
struct SyncPoint {
    double time = 0;         // seconds since the app started
    int64_t nativeTime = 0;  // nanoseconds on the audio clock

    // The moment on the audio clock at which the app's clock shows the given time.
    int64_t GetNativeTime(double at) const;
    bool operator==(const SyncPoint&) const = default;
};

// Whole nanoseconds, as the players count.
int64_t ToNanoseconds(double seconds);

namespace AudioUtils {

SyncPoint GetSyncPoint();
// The rate of all clips, 44100 or 48000: the one that plays without conversion.
int GetSampleRate();
// The file's duration in seconds, negative when the music player cannot play it.
Task<float> Probe(std::string path, CancellationToken token = {});

}  // namespace AudioUtils

}  // namespace Vantrel::Audio
