// The sounds of an effect, to be listened to one by one.
#pragma once
#include "Audio/NativeAudioSystem.h"
#include "Core/EffectData.h"
#include "Core/EngineItem.h"
#include "Running/ScreenRuntime.h"

namespace Vantrel::Runtimes {

// The player holds each clip under its place in the data.
Handle<ScreenRuntime> EffectPreview(
    Shared<Core::EffectItem> effect, Shared<Core::EffectData> data, std::unique_ptr<Audio::NativeSfxPlayer> player);

}  // namespace Vantrel::Runtimes
