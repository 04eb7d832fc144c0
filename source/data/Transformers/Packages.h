// Exports a collection as a package file, and imports such a file as a new collection:
//
//     std::string path = folder.GetPath(GetPackageName(I18n::TextValue(collection->Title())));
//     co_await ExportPackage(collection, KvxTransformMode::Full, path, config);
//     Imported result = co_await ImportPackage(path, config);
#pragma once
#include "Clients/Collection/CollectionClient.h"
#include "Transformers/KvxTransformer.h"

namespace Vantrel::Transformers {

// The name of the package file for a collection with this title.
std::string GetPackageName(const String& title);

// Writes a new file. If it fails or is cancelled, the file is not a valid package. Returns the number of files that are
// missing in the collection itself.
Task<int> ExportPackage(
    Handle<Clients::CollectionClient> collection, KvxTransformMode mode, std::string path, Web::RequestConfig config);

struct Imported {
    String id;                  // of the new collection
    int kept = 0, leftOut = 0;  // items
    int missingFiles = 0;       // that the kept items came without
};
// Leaves out what cannot be read. Fails if that is every item, or the package's own info (PackageInfo). If the disk is full
// or the token is cancelled, the collection keeps what has been imported by then.
Task<Imported> ImportPackage(std::string path, Web::RequestConfig config);

}  // namespace Vantrel::Transformers
