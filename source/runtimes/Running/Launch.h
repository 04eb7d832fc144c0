// What launchers do before a run of any kind, over documents that are read already.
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

// All that an engine imports, by its own numbers: the first item of each name. What the document lacks is missing.
template <class Item>
IdMap<Shared<Item>> FindImports(const Core::EngineDataImportEntries& imports, const Array<Shared<Item>>& items) {
    Limits::EngineImports.Check(imports.Size());
    std::unordered_map<String, const Shared<Item>*> named;
    named.reserve(items.Size());
    for (const auto& item : items) named.try_emplace(item->name, &item);
    IdMap<Shared<Item>> found;
    found.reserve(imports.Size());
    for (const auto& import : imports) {
        if (auto item = named.find(import->name); item != named.end()) found[import->id] = *item->second;
    }
    return found;
}

// Converts the clips of an effect that the engine imports, and gives them to the players; either may be null. All of them,
// and the folder, must live until the task is done. The progress goes from 0 to 1.
Task<> LoadEffectClips(Core::EngineDataImportEntries imports, Shared<Core::EffectData> data,
    std::shared_ptr<const Files::ZipReader> archive, const TempContainer* folder, Audio::SfxPlayer* player,
    Audio::NativeSfxPlayer* nativePlayer, Ref<float> progress, CancellationToken token);

// The file that is played as the level's music, and how many seconds it has: the given one, or one in the folder when that
// cannot be played or the user wants all music converted.
struct LevelBgm {
    std::string path;
    float duration;
};
Task<LevelBgm> PrepareLevelBgm(std::string path, const TempContainer* folder, Ref<float> progress, CancellationToken token);

}  // namespace Vantrel::Runtimes
