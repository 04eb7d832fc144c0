// Shows how a background will look behind a level: fitted to the play area, with the user's blur and mask.
#pragma once
#include "Core/BackgroundData.h"
#include "Core/EngineItem.h"
#include "Running/ScreenRuntime.h"
#include "draw/Texture.h"

namespace Vantrel::Runtimes {

// The image may be blurred in place.
Handle<ScreenRuntime> BackgroundPreview(Shared<Core::BackgroundItem> background, Shared<Core::BackgroundData> data,
    Shared<Core::BackgroundConfiguration> configuration, Handle<Draw::Texture> image);

}  // namespace Vantrel::Runtimes
