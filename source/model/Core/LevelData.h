// A level's chart: the entities that its engine brings to life.
#pragma once
#include "Json/Record.h"

namespace Vantrel::Core {

struct LevelData {
    // What an import of the entity's archetype receives: the value, or the number of the entity that `ref` names.
    struct EntityData {
        RECORD(EntityData,
            (String, name, Needed),
            (String, ref, Optional),
            (float, value, Optional))
    };
    struct Entity {
        RECORD(Entity,
            (String, name, Optional),  // for others to refer to
            (String, archetype, Needed),
            (Array<Nullable<EntityData>>, data, Needed))
    };

    RECORD(LevelData,
        (float, bgmOffset, Needed),  // where the music stands at level time 0, in seconds
        (Array<Nullable<Entity>>, entities, Needed))
};

}  // namespace Vantrel::Core
