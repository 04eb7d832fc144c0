// Converts sound files into what the players take: raw samples for effects, MP3 for music.
#pragma once
#include "Reactivity/Dep.h"
#include "base/Cancellation.h"
#include "sound/Media.h"

namespace Vantrel::Audio::FFmpeg {

using Sound::Conversion;
using Sound::ToMp3;
using Sound::ToPcm;

// Gives false when one of the files cannot be converted. The progress may be absent; it reaches 1 only with success. Once the
// token is cancelled, nothing more is written. Whoever plays a level again does not wait for the same work: for a while,
// the program remembers what has come of a file.
Task<bool> Execute(std::vector<Conversion> files, std::variant<ToPcm, ToMp3> format, Ref<float> progress = {},
    CancellationToken token = {});

}  // namespace Vantrel::Audio::FFmpeg
