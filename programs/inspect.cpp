// inspect KIND FILE: prints "valid" if the program would accept the document, or else the program's own error message. The
// file may be gzipped; if it has to be, that is said as well. The kind "json" takes any JSON.
#include <cstdio>

#include "Core/BackgroundData.h"
#include "Core/CollectionData.h"
#include "Core/EffectData.h"
#include "Core/EngineConfiguration.h"
#include "Core/EngineData.h"
#include "Core/Items.h"
#include "Core/LevelData.h"
#include "Core/Localization.h"
#include "Core/ParticleData.h"
#include "Core/ReplayData.h"
#include "Core/SkinData.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "Running/ContextUtils.h"
#include "files/Files.h"
#include "files/Gzip.h"

using namespace Vantrel;
using namespace Vantrel::Core;

// These return whether the program accepts such a document only gzipped.
template <class T> static bool Check(std::string_view json) { return Validator::Validate(Json::Deserialize<T>(json)), false; }
template <class T> static bool CheckFile(std::string_view json) { return Check<T>(json), true; }
// What an engine runs is checked once more before a run.
template <class T> static bool CheckScript(std::string_view json) {
    Runtimes::ContextUtils::InitializeProgram(Validator::Validate(Json::Deserialize<T>(json))->nodes);
    return true;
}

static const std::map<std::string_view, bool (*)(std::string_view json)> Kinds = {
    {"json", [](std::string_view json) { return Json::Check(json), false; }},
    // items
    {"post", Check<PostItem>},
    {"playlist", Check<PlaylistItem>},
    {"level", Check<LevelItem>},
    {"skin", Check<SkinItem>},
    {"background", Check<BackgroundItem>},
    {"effect", Check<EffectItem>},
    {"particle", Check<ParticleItem>},
    {"engine", Check<EngineItem>},
    {"replay", Check<ReplayItem>},
    {"user", Check<UserItem>},
    {"room", Check<RoomItem>},
    // files that items refer to
    {"level-data", CheckFile<LevelData>},
    {"skin-data", CheckFile<SkinData>},
    {"background-data", CheckFile<BackgroundData>},
    {"background-configuration", CheckFile<BackgroundConfiguration>},
    {"effect-data", CheckFile<EffectData>},
    {"particle-data", CheckFile<ParticleData>},
    {"engine-configuration", CheckFile<EngineConfiguration>},
    {"engine-play-data", CheckScript<EnginePlayData>},
    {"engine-watch-data", CheckScript<EngineWatchData>},
    {"engine-preview-data", CheckScript<EnginePreviewData>},
    {"engine-tutorial-data", CheckScript<EngineTutorialData>},
    {"replay-data", CheckFile<ReplayData>},
    {"replay-configuration", CheckFile<ReplayConfiguration>},
    // records that the program stores or requests
    {"collection-data", Check<CollectionData>},
    {"gameplay-result", Check<GameplayResult>},
    {"available-localization", Check<AvailableLocalization>},
    {"localization-entry", Check<LocalizationEntry>},
    {"vl", Check<VL>},
    {"vil", Check<Vil>},
    {"vrl", Check<Vrl>},
};

int main(int count, char** arguments) {
    auto kind = count == 3 ? Kinds.find(arguments[1]) : Kinds.end();
    if (kind == Kinds.end()) {
        std::puts("inspect KIND FILE, where KIND is one of:");
        for (auto& [name, check] : Kinds) std::puts(name.data());
        return 1;
    }
    try {
        std::string bytes = Files::Read(arguments[2]);
        bool isGzipped = bytes.starts_with("\x1f\x8b"), mustBeGzipped = kind->second(isGzipped ? Files::Gunzip(bytes) : bytes);
        std::puts(mustBeGzipped && !isGzipped ? "valid, but the program accepts it only gzipped" : "valid");
        return 0;
    } catch (const Error& error) {
        std::puts(error.what());
        return 1;
    }
}
