// A picture that is fetched for one owner, and fetched anew whenever it is asked to: each picture is freed when the next one
// is asked for, and one that comes after its request was given up is freed at once.
#pragma once
#include "Reactivity/Loader.h"
#include "draw/Texture.h"

namespace Vantrel::UI::Common {

// Gives a texture that belongs to who asked, or null.
using GetPicture = std::function<Task<Handle<Draw::Texture>>(CancellationToken)>;

class PictureLoader : public Owner {
public:
    PictureLoader(GetPicture get, CancellationToken token) : get_(std::move(get)), token_(std::move(token)) {}

    // Null while there is none, also when it could not be fetched.
    const Dep<Handle<Draw::Texture>>& Picture() const { return picture_; }
    const Dep<bool>& IsLoading() const { return isLoading_; }  // true also before the first load

    void Load() { loader_.Load(); }
    // For the owner's end.
    void Drop();

private:
    Task<> Fetch(CancellationToken run);
    void Free();

    GetPicture get_;
    CancellationToken token_;
    Ref<Handle<Draw::Texture>> picture_{Handle<Draw::Texture>()};
    Ref<bool> isLoading_{true};
    Loader loader_{[this](CancellationToken run) { return Fetch(std::move(run)); }, isLoading_, token_};
};

}  // namespace Vantrel::UI::Common
