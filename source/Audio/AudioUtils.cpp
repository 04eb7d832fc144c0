#include "Audio/AudioUtils.h"

#include "base/Frame.h"
#include "sound/Media.h"
#include "sound/Output.h"
#include "sound/Players.h"

namespace Vantrel::Audio {

int64_t ToNanoseconds(float seconds) {
    constexpr float Most = 9e18f;  // whatever a script asks for fits into the integer
    float nanoseconds = seconds * 1e9f;
    return std::isnan(nanoseconds) ? 0 : static_cast<int64_t>(std::clamp(nanoseconds, -Most, Most));
}

int64_t SyncPoint::GetNativeTime(float at) const { return nativeTime + ToNanoseconds(at - time); }

SyncPoint AudioUtils::GetSyncPoint() {
    auto time = static_cast<float>(Frame::RealTime());
    return {time, Sound::Now()};
}
int AudioUtils::GetSampleRate() { return Sound::HardwareRate() == 48000 ? 44100 : 48000; }
Task<float> AudioUtils::Probe(std::string path, CancellationToken token) {
    return Sound::Probe(std::move(path), std::move(token));
}

}  // namespace Vantrel::Audio
