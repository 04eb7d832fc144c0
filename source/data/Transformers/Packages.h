// A collection as a package file, to be handed on, and back:
//
//     std::string path = folder.GetPath(GetPackageName(I18n::TextValue(collection->Title())));
//     co_await ExportPackage(collection, KvxTransformMode::Full, path, config);
//     Imported result = co_await ImportPackage(path, config);
#pragma once
#include "Clients/Collection/CollectionClient.h"
#include "Transformers/KvxTransformer.h"

namespace Vantrel::Transformers {

// A file's name for a collection that is shown under this title.
std::string GetPackageName(const String& title);

// Writes a new file. One that has not been finished, because something failed or the token was cancelled, is no package. Gives
// the number of files that the collection lacks itself.
Task<int> ExportPackage(
    Handle<Clients::CollectionClient> collection, KvxTransformMode mode, std::string path, Web::RequestConfig config);

struct Imported {
    String id;                  // of the new collection
    int kept = 0, leftOut = 0;  // items
    int missingFiles = 0;       // that the kept ones came without
};
// What cannot be read of the package is left out, save for its first document, which says what it is. Fails when nothing is
// left. When the disk is full or the token cancelled, the collection keeps what it has by then.
Task<Imported> ImportPackage(std::string path, Web::RequestConfig config);

}  // namespace Vantrel::Transformers
