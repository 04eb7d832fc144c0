// Sounds whose every sample is known, in stereo at 48000 Hz.
#pragma once
#include <string>

#include "sound/Samples.h"

namespace Vantrel {

// Each frame is different, so that a test can tell from the output which part of the sound is playing.
inline Sound::Sample Known(int64_t index) {
    return {static_cast<int16_t>(1000 + index % 10007), static_cast<int16_t>(-1000 - index / 10007)};
}

inline std::string KnownSamples(int64_t frames) {
    std::string bytes;
    for (int64_t i = 0; i < frames; ++i) {
        Sound::Sample frame = Known(i);
        bytes.append(reinterpret_cast<const char*>(&frame), sizeof frame);
    }
    return bytes;
}

inline std::string Wav(std::string samples) {
    struct {
        char riff[4] = {'R', 'I', 'F', 'F'};
        uint32_t size;
        char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
        uint32_t formatSize = 16;
        uint16_t format = 1, channels = 2;
        uint32_t rate = 48000, bytesEachSecond = 48000 * 4;
        uint16_t align = 4, bits = 16;
        char data[4] = {'d', 'a', 't', 'a'};
        uint32_t dataSize;
    } header;
    header.dataSize = static_cast<uint32_t>(samples.size());
    header.size = header.dataSize + sizeof header - 8;
    return std::string(reinterpret_cast<char*>(&header), sizeof header) + samples;
}

}  // namespace Vantrel
