// A level's chart: the entities that its engine brings to life.
#pragma once
#include "Json/Record.h"

namespace Vantrel::Core {

struct LevelData {
    // A number for an import of the entity's archetype: the value, or the place of the entity that `ref` names.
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
        (float, bgmOffset, Needed),  // the position in the music, in seconds, at level time 0
        (Array<Nullable<Entity>>, entities, Needed))
};

}  // namespace Vantrel::Core
