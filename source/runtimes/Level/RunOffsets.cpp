#include "Level/RunOffsets.h"

#include "Settings/Configurations.h"
#include "Settings/Settings.h"

namespace Vantrel::Runtimes::Level {

using namespace Configurations;

static float GetServerOffset(const Core::LevelItem& level, const Handle<Clients::ServerClient>& client) {
    auto vl = client ? client->GetVL() : nullptr;
    bool hasServer = vl || !level.source.IsNullOrEmpty();  // a level of a package may have none
    return hasServer ? Server::AudioOffset(level.source, vl ? *vl : Core::VL()).Value() : 0;
}

RunOffsets::RunOffsets(const Core::LevelItem& level, const Handle<Clients::ServerClient>& client)
    : bgm((Configurations::Level::AudioOffset(level).Value() + GetServerOffset(level, client)) / 1000),
      sound(Settings::Offsets::DeviceAudioOffset.Value() / 1000),
      input((Engine::InputOffset(level.engine->name).Value() + Settings::Offsets::DeviceInputOffset.Value()) / 1000) {}

}  // namespace Vantrel::Runtimes::Level
