// What all launchers do before a run, once the documents have been read.
#pragma once
#include "Audio/NativeAudioSystem.h"
#include "Audio/Players.h"
#include "Commands/IdMap.h"
#include "Core/EffectData.h"
#include "Core/EngineData.h"
#include "Reactivity/Dep.h"
#include "Storage/TempContainer.h"
#include "base/Limits.h"
#include "files/Zip.h"

namespace Vantrel::Runtimes {

// Maps the engine's import ids to items: for each id, the first item with the imported name. Unknown names are left out.
template <class Item>
IdMap<Shared<Item>> FindImports(const Core::EngineDataImportEntries& imports, const Array<Shared<Item>>& items) {
    Limits::EngineImports.Check(imports.Size());
    std::unordered_map<String, const Shared<Item>*> itemsByName;
    itemsByName.reserve(items.Size());
    for (const auto& item : items) itemsByName.try_emplace(item->name, &item);
    IdMap<Shared<Item>> found;
    found.reserve(imports.Size());
    for (const auto& import : imports) {
        if (auto item = itemsByName.find(import->name); item != itemsByName.end()) found[import->id] = *item->second;
    }
    return found;
}

// Converts the effect's clips that the engine imports and loads them into the players, either of which may be null. The
// players and the folder must live until the task is done. The progress goes from 0 to 1.
Task<> LoadEffectClips(Core::EngineDataImportEntries imports, Shared<Core::EffectData> data,
    std::shared_ptr<const Files::ZipReader> archive, const TempContainer* folder, Audio::SfxPlayer* player,
    Audio::NativeSfxPlayer* nativePlayer, Ref<float> progress, CancellationToken token);

// The file to play as the level's music, and its duration in seconds. This is the given file, or an MP3 converted into the
// folder if the given file cannot be played or the user wants all music converted.
struct LevelBgm {
    std::string path;
    float duration;
};
Task<LevelBgm> PrepareLevelBgm(std::string path, const TempContainer* folder, Ref<float> progress, CancellationToken token);

}  // namespace Vantrel::Runtimes
