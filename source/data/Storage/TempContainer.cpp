#include "Storage/TempContainer.h"

#include "base/Log.h"
#include "crypto/Crypto.h"
#include "files/DataFolder.h"
#include "files/Files.h"

namespace Vantrel {

static void DeleteOrLog(const std::string& folder) {
    try {
        Files::DeleteFolder(folder);
    } catch (...) {
        LogException(std::current_exception());
    }
}

TempContainer::TempContainer() : path_(Files::DataFolder::Path("Temp", Crypto::NewGuid())) { Files::CreateFolder(path_); }
TempContainer::~TempContainer() { DeleteOrLog(path_); }

void TempContainer::ClearAll() { DeleteOrLog(Files::DataFolder::Path("Temp")); }

}  // namespace Vantrel
