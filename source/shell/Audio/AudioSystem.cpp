#include "Audio/AudioSystem.h"

#include "Audio/NativeAudioSystem.h"
#include "Audio/UISfxSystem.h"

namespace Vantrel::Audio {

void AudioSystem::Initialize() {
    NativeAudioSystem::Initialize();
    UISfxSystem::Initialize();
}

}  // namespace Vantrel::Audio
