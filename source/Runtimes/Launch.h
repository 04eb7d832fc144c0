// What launchers do before a run of any kind, over documents that are read already.
#pragma once
#include "Core/EngineData.h"
#include "Runtimes/IdMap.h"
#include "base/Values.h"

namespace Vantrel::Runtimes {

// What an engine imports, by its own numbers: the first item of each name. What the document lacks is missing.
template <class Item>
IdMap<Shared<Item>> FindImports(const Core::EngineDataImportEntries& imports, const Array<Shared<Item>>& items) {
    IdMap<Shared<Item>> found;
    for (const auto& import : imports) {
        for (const auto& item : items) {
            if (item->name != import->name) continue;
            found[import->id] = item;
            break;
        }
    }
    return found;
}

}  // namespace Vantrel::Runtimes
