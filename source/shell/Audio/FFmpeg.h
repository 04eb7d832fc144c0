// Converts sound files into the formats that the players take: raw samples for effects, MP3 for music.
#pragma once
#include "Reactivity/Dep.h"
#include "base/Cancellation.h"
#include "sound/Media.h"

namespace Vantrel::Audio::FFmpeg {

using Sound::Conversion;
using Sound::ToMp3;
using Sound::ToPcm;

// Returns false if one of the files cannot be converted. The progress may be absent; it reaches 1 only on success. Once the
// token is cancelled, nothing more is written. The latest results are cached in memory, so that playing a level again does
// not repeat the conversion.
Task<bool> Execute(std::vector<Conversion> files, std::variant<ToPcm, ToMp3> format, Ref<float> progress = {},
    CancellationToken token = {});

}  // namespace Vantrel::Audio::FFmpeg
