// Fetches a picture for one owner, and again at each call of Load. Each picture is freed when the next one is requested. One
// that arrives after its request was cancelled is freed at once.
#pragma once
#include "Reactivity/Loader.h"
#include "draw/Texture.h"

namespace Vantrel::UI::Common {

// Returns a texture that then belongs to the caller, or null.
using GetPicture = std::function<Task<Handle<Draw::Texture>>(CancellationToken)>;

class PictureLoader : public Owner {
public:
    PictureLoader(GetPicture get, CancellationToken token) : getPicture_(std::move(get)), token_(std::move(token)) {}

    // Null while there is no picture, and if it could not be fetched.
    const Dep<Handle<Draw::Texture>>& Picture() const { return picture_; }
    const Dep<bool>& IsLoading() const { return isLoading_; }  // true also before the first load

    void Load() { loader_.Load(); }
    // Cancels the load and frees the picture. The owner calls it at its end.
    void Drop();

private:
    Task<> Fetch(CancellationToken run);
    void Free();

    GetPicture getPicture_;
    CancellationToken token_;
    Ref<Handle<Draw::Texture>> picture_{Handle<Draw::Texture>()};
    Ref<bool> isLoading_{true};
    Loader loader_{[this](CancellationToken run) { return Fetch(std::move(run)); }, isLoading_, token_};
};

}  // namespace Vantrel::UI::Common
