#include "Audio/AudioUtils.h"

#include "base/Frame.h"
#include "sound/Media.h"
#include "sound/Output.h"
#include "sound/Players.h"

namespace Vantrel::Audio {

int64_t ToNanoseconds(double seconds) {
    constexpr double Most = 9e18;  // so that whatever a script asks for fits into the integer
    double nanoseconds = seconds * 1e9;
    return std::isnan(nanoseconds) ? 0 : static_cast<int64_t>(std::clamp(nanoseconds, -Most, Most));
}

int64_t SyncPoint::GetNativeTime(double at) const { return nativeTime + ToNanoseconds(at - time); }

SyncPoint AudioUtils::GetSyncPoint() {
    double time = Frame::RealTime();
    return {time, Sound::Now()};
}
int AudioUtils::GetSampleRate() { return Sound::HardwareRate() == 48000 ? 44100 : 48000; }
Task<float> AudioUtils::Probe(std::string path, CancellationToken token) {
    return Sound::Probe(std::move(path), std::move(token));
}

}  // namespace Vantrel::Audio
