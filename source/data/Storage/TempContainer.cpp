#include "Storage/TempContainer.h"

#include "base/Try.h"
#include "crypto/Crypto.h"
#include "files/DataFolder.h"
#include "files/Files.h"

namespace Vantrel {

TempContainer::TempContainer() : path_(Files::DataFolder::Path("Temp", Crypto::NewGuid())) {
    Try([this] { Files::CreateFolder(path_); });
}
TempContainer::~TempContainer() { Try([this] { Files::DeleteFolder(path_); }); }

void TempContainer::ClearAll() { Try([] { Files::DeleteFolder(Files::DataFolder::Path("Temp")); }); }

}  // namespace Vantrel
