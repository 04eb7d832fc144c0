// The sounds of an effect.
#pragma once
#include "Json/Record.h"

namespace Vantrel::Core {

struct EffectData {
    struct Clip {
        RECORD(Clip,
            (String, name, Needed),
            (String, filename, Needed))  // in the effect's archive
    };
    RECORD(EffectData, (Array<Shared<Clip>>, clips, Needed))
};

}  // namespace Vantrel::Core
