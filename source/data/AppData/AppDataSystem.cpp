#include "AppData/AppDataSystem.h"

#include "AppData/Blacklist.h"
#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "AppData/LoginState.h"
#include "AppData/Session.h"
#include "AppData/UserState.h"
#include "Resources/Cache.h"
#include "Resources/Repository.h"

namespace Vantrel::AppData::AppDataSystem {

void Initialize() {
    Within app(&Lifetime::App());
    Spawn(Repository::RepairAfterPowerCut());
    Blacklist::Initialize();
    Cache::Initialize();
    CustomServers::Initialize();
    Collections::Initialize();
    LoginState::Initialize();
    UserState::Initialize();
    Session::Initialize([] { return UserState::Token().Get(); });
}

}  // namespace Vantrel::AppData::AppDataSystem
