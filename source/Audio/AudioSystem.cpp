#include "Audio/AudioSystem.h"

#include "Audio/NativeAudioSystem.h"

namespace Vantrel::Audio {

void AudioSystem::Initialize() { NativeAudioSystem::Initialize(); }

}  // namespace Vantrel::Audio
