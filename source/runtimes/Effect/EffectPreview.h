// A list of an effect's sounds, each with a button to play it.
#pragma once
#include "Audio/NativeAudioSystem.h"
#include "Core/EffectData.h"
#include "Core/EngineItem.h"
#include "Running/ScreenRuntime.h"

namespace Vantrel::Runtimes {

// The player must hold each clip under its index in the data.
Handle<ScreenRuntime> EffectPreview(
    Shared<Core::EffectItem> effect, Shared<Core::EffectData> data, std::unique_ptr<Audio::NativeSfxPlayer> player);

}  // namespace Vantrel::Runtimes
