#include "AppData/AppDataSystem.h"

#include "AppData/Blacklist.h"
#include "AppData/Cache.h"
#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "AppData/Session.h"

namespace Vantrel::AppData::AppDataSystem {

void Initialize() {
    Within app(&Lifetime::App());
    Blacklist::Initialize();
    Cache::Initialize();
    CustomServers::Initialize();
    Collections::Initialize();
    Session::Initialize([] { return String(); });
}

}  // namespace Vantrel::AppData::AppDataSystem
