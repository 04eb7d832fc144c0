#include "UI/Common/PictureLoader.h"

namespace Vantrel::UI::Common {

Task<> PictureLoader::Fetch(CancellationToken run) {
    Free();
    Handle<Draw::Texture> fetched;
    try {
        fetched = co_await getPicture_(run);
    } catch (...) {
    }
    if (!run.IsCancelled()) picture_.Set(fetched);
    else if (fetched) fetched->Destroy();
}

void PictureLoader::Free() {
    if (auto picture = picture_.Value()) picture->Destroy();
    picture_.Set(nullptr);
}

void PictureLoader::Drop() {
    loader_.Cancel();
    Free();
}

}  // namespace Vantrel::UI::Common
