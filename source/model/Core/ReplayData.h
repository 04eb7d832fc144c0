// A recorded play: what was judged, what the scripts exported, and where the fingers were.
#pragma once
#include "Core/GameplayResult.h"
#include "Json/Record.h"

namespace Vantrel::Core {

struct ReplayData {
    struct ReplayPlayArea {
        RECORD(ReplayPlayArea,
            (float, width, Needed),  // in pixels
            (float, height, Needed))
    };

    // A row for each judged input. Entities and times are differences from the row before.
    struct ReplayInputs {
        RECORD(ReplayInputs,
            (Array<int32_t>, entityIndex, Needed),
            (Array<float>, time, Needed),
            (Array<float>, judgment, Needed),
            (Array<float>, accuracy, Needed))
        String GetValidationResult() const;
    };

    // What the scripts exported for an entity of the level.
    struct Entity {
        struct EntityData {
            RECORD(EntityData,
                (String, name, Needed),
                (float, value, Needed))
        };
        RECORD(Entity, (Array<Nullable<EntityData>>, data, Needed))
    };

    // All touches, one after another. `l` has the number of samples of each touch. A touch's first sample is stored as it
    // is, and each later one as the difference from the one before.
    struct ReplayTouches {
        RECORD(ReplayTouches,
            (Array<int32_t>, l, Needed),
            (Array<int32_t>, t, Needed),  // in milliseconds
            (Array<int32_t>, x, Needed),  // in pixels from the play area's centre
            (Array<int32_t>, y, Needed))
        String GetValidationResult() const;
    };

    // Values that the scripts stored under ascending keys. Keys and values are stored as differences as well.
    struct ReplayStream {
        RECORD(ReplayStream,
            (float, id, Needed),
            (Array<float>, keys, Needed),
            (Array<float>, values, Needed))
        String GetValidationResult() const;
    };

    RECORD(ReplayData,
        (int64_t, startTime, Needed),  // in milliseconds since 1970
        (int64_t, saveTime, Needed),
        (float, duration, Needed),     // in seconds
        (float, inputOffset, Needed),
        (Shared<ReplayPlayArea>, playArea, Needed),
        (Shared<GameplayResult>, result, Needed),
        (Shared<ReplayInputs>, inputs, Needed),
        (Array<Nullable<Entity>>, entities, Needed),  // one for each entity of the level
        (Shared<ReplayTouches>, touches, Needed),
        (Array<Shared<ReplayStream>>, streams, Optional))
};

// The engine's options as the play used them.
struct ReplayConfiguration {
    RECORD(ReplayConfiguration,
        (Array<float>, options, Needed),
        (Array<String>, optionNames, Optional))
    String GetValidationResult() const;
};

}  // namespace Vantrel::Core
