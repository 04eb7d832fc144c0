// The documents of an engine's programs for playing, watching, previewing and the tutorial: script nodes, the resources that
// they use, and when they run. Indexes are not validated here: the runtimes check them.
#pragma once
#include "Json/Enumeration.h"
#include "Json/Record.h"
#include "Machine/Functions.h"

namespace Vantrel::Core {

// A constant, or a function of other nodes of the same program.
struct EngineDataNode {
    RECORD(EngineDataNode,
        (Runtimes::Script::Function, func, Optional, Runtimes::Script::Function::Constant),
        (float, value, Optional),          // of a constant
        (Array<int32_t>, args, Optional))  // of a function
    String GetValidationResult() const;
};

// A range of judgments, as the result screen shows it.
struct EngineDataBucket {
    struct Sprite {
        RECORD(Sprite,
            (float, id, Needed),
            (float, fallbackId, Optional),
            (float, x, Needed),
            (float, y, Needed),
            (float, w, Needed),
            (float, h, Needed),
            (float, rotation, Needed))  // in degrees
    };
    RECORD(EngineDataBucket,
        (Array<Shared<Sprite>>, sprites, Needed),
        (String, unit, Optional))  // a format for its values
};

// A sprite, sound or particle effect, or a text or icon of the tutorial, and the number by which scripts refer to it.
struct EngineDataImportEntry {
    RECORD(EngineDataImportEntry,
        (String, name, Needed),
        (float, id, Needed))
};
using EngineDataImportEntries = Array<Shared<EngineDataImportEntry>>;

// How the engine wants its sprites drawn; Default leaves it to the player.
ENUMERATION(EngineDataSkinRenderMode, Default, Standard, Lightweight);

struct EngineDataSkinImport {
    RECORD(EngineDataSkinImport,
        (EngineDataSkinRenderMode, renderMode, Optional),
        (EngineDataImportEntries, sprites, Needed))
};
struct EngineDataEffectImport {
    RECORD(EngineDataEffectImport, (EngineDataImportEntries, clips, Needed))
};
struct EngineDataParticleImport {
    RECORD(EngineDataParticleImport, (EngineDataImportEntries, effects, Needed))
};

// The node that a callback begins with. The callbacks of an engine's archetypes run in ascending `order`.
struct EngineDataCallback {
    RECORD(EngineDataCallback,
        (int32_t, index, Needed),
        (float, order, Optional))
};
using EngineCallback = Shared<EngineDataCallback>;  // null for none

// Where in an entity's data the level's value of this name goes.
struct EngineDataImport {
    RECORD(EngineDataImport,
        (String, name, Needed),
        (int32_t, index, Needed),
        (float, def, Optional))
};

struct EnginePlayData {
    struct Archetype {
        RECORD(Archetype,
            (String, name, Needed),
            (bool, hasInput, Needed),
            (EngineCallback, preprocess, Optional),
            (EngineCallback, spawnOrder, Optional),
            (EngineCallback, shouldSpawn, Optional),
            (EngineCallback, initialize, Optional),
            (EngineCallback, updateSequential, Optional),
            (EngineCallback, touch, Optional),
            (EngineCallback, updateParallel, Optional),
            (EngineCallback, terminate, Optional),
            (Array<Shared<EngineDataImport>>, imports, Needed),
            (Array<String>, exports, Needed))
    };
    RECORD(EnginePlayData,
        (Shared<EngineDataSkinImport>, skin, Needed),
        (Shared<EngineDataEffectImport>, effect, Needed),
        (Shared<EngineDataParticleImport>, particle, Needed),
        (Array<Shared<EngineDataBucket>>, buckets, Needed),
        (Array<Shared<Archetype>>, archetypes, Needed),
        (Array<Nullable<EngineDataNode>>, nodes, Needed),
        (int32_t, entityMemoryLength, Optional, 64),
        (int32_t, entityDataLength, Optional, 32),
        (int32_t, entitySharedMemoryLength, Optional, 32))
};

struct EngineWatchData {
    struct Archetype {
        RECORD(Archetype,
            (String, name, Needed),
            (bool, hasInput, Needed),
            (EngineCallback, preprocess, Optional),
            (EngineCallback, spawnTime, Optional),
            (EngineCallback, despawnTime, Optional),
            (EngineCallback, initialize, Optional),
            (EngineCallback, updateSequential, Optional),
            (EngineCallback, updateParallel, Optional),
            (EngineCallback, terminate, Optional),
            (Array<Shared<EngineDataImport>>, imports, Needed))
    };
    RECORD(EngineWatchData,
        (Shared<EngineDataSkinImport>, skin, Needed),
        (Shared<EngineDataEffectImport>, effect, Needed),
        (Shared<EngineDataParticleImport>, particle, Needed),
        (Array<Shared<EngineDataBucket>>, buckets, Needed),
        (Array<Shared<Archetype>>, archetypes, Needed),
        (Array<Nullable<EngineDataNode>>, nodes, Needed),
        (int32_t, updateSpawn, Optional, -1),  // a node; its value is compared with the entities' spawn and despawn times
        (int32_t, entityMemoryLength, Optional, 64),
        (int32_t, entityDataLength, Optional, 32),
        (int32_t, entitySharedMemoryLength, Optional, 32))
};

struct EnginePreviewData {
    struct Archetype {
        RECORD(Archetype,
            (String, name, Needed),
            (EngineCallback, preprocess, Optional),
            (EngineCallback, render, Optional),
            (Array<Shared<EngineDataImport>>, imports, Needed))
    };
    RECORD(EnginePreviewData,
        (Shared<EngineDataSkinImport>, skin, Needed),
        (Array<Shared<Archetype>>, archetypes, Needed),
        (Array<Nullable<EngineDataNode>>, nodes, Needed),
        (int32_t, entityDataLength, Optional, 32),
        (int32_t, entitySharedMemoryLength, Optional, 32))
};

struct EngineTutorialData {
    struct InstructionImport {
        RECORD(InstructionImport,
            (EngineDataImportEntries, texts, Needed),
            (EngineDataImportEntries, icons, Needed))
    };
    RECORD(EngineTutorialData,
        (Shared<EngineDataSkinImport>, skin, Needed),
        (Shared<EngineDataEffectImport>, effect, Needed),
        (Shared<EngineDataParticleImport>, particle, Needed),
        (Shared<InstructionImport>, instruction, Needed),
        (Array<Nullable<EngineDataNode>>, nodes, Needed),
        (int32_t, preprocess, Optional, -1),  // these three are nodes
        (int32_t, navigate, Optional, -1),
        (int32_t, update, Optional, -1))
};

}  // namespace Vantrel::Core
