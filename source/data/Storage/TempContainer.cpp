#include "Storage/TempContainer.h"

#include "base/Log.h"
#include "crypto/Crypto.h"
#include "files/DataFolder.h"
#include "files/Files.h"

namespace Vantrel {

static void TryOrLog(void (*change)(const std::string& folder), const std::string& folder) {
    try {
        change(folder);
    } catch (...) {
        LogException(std::current_exception());
    }
}

TempContainer::TempContainer() : path_(Files::DataFolder::Path("Temp", Crypto::NewGuid())) {
    TryOrLog(Files::CreateFolder, path_);
}
TempContainer::~TempContainer() { TryOrLog(Files::DeleteFolder, path_); }

void TempContainer::ClearAll() { TryOrLog(Files::DeleteFolder, Files::DataFolder::Path("Temp")); }

}  // namespace Vantrel
