// What a launcher prepares for a run of any kind: documents that have been read and checked, textures, and players with
// their sounds loaded. The engine's program for that kind of run is passed separately.
#pragma once
#include "Audio/NativeAudioSystem.h"
#include "Audio/Players.h"
#include "Core/BackgroundData.h"
#include "Core/EffectData.h"
#include "Core/EngineConfiguration.h"
#include "Core/EngineItem.h"
#include "Core/LevelData.h"
#include "Core/ParticleData.h"
#include "Core/SkinData.h"
#include "draw/Texture.h"

namespace Vantrel::Runtimes {

struct LaunchResources {
    Shared<Core::EngineConfiguration> engineConfiguration;
    std::vector<float> engineRom;

    Shared<Core::LevelData> levelData;
    std::string levelBgmPath;
    float levelBgmDuration = 0;  // in seconds

    Shared<Core::SkinData> skinData;
    Handle<Draw::Texture> skinTexture;

    Shared<Core::BackgroundItem> background;
    Shared<Core::BackgroundData> backgroundData;
    Shared<Core::BackgroundConfiguration> backgroundConfiguration;
    Handle<Draw::Texture> backgroundImage;  // the run may blur it

    Shared<Core::EffectData> effectData;
    std::unique_ptr<Audio::SfxPlayer> sfxPlayer;  // both hold the clips that the engine imports
    std::unique_ptr<Audio::NativeSfxPlayer> nativeSfxPlayer;

    Shared<Core::ParticleData> particleData;
    Handle<Draw::Texture> particleTexture;
};

}  // namespace Vantrel::Runtimes
