#include "UI/Common/AsyncImg.h"

#include "Assets.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"

namespace Vantrel::UI::Common {

Handle<Widget> AsyncImg::Setup() {
    Ref<bool> isLoading{true};
    picture_ = Ref(Handle<Draw::Texture>());
    loader_.emplace([this](CancellationToken run) { return Fetch(std::move(run)); }, isLoading, token);
    WatchAndTrigger(deps, [this] { loader_->Load(); });
    OnUnmount([this] {
        loader_->Cancel();
        Free();
    });

    auto show = [this, &isLoading](bool hasPicture) {
        auto isShown = Computed({isLoading, picture_}, [this, isLoading, hasPicture] {
            return !isLoading.Value() && static_cast<bool>(picture_.Get()) == hasPicture;
        });
        return FadeWith(isShown, false, false);
    };
    // While a picture that was replaced fades, nothing stands in its place.
    auto shown = Computed(picture_, [](const Handle<Draw::Texture>& now) { return now ? now : Assets::Transparent.Get(); });
    std::vector<Handle<Widget>> layers{
        New<Img>()->Texture(shown)->Color(Color{1, 1, 1, 1})->Group(show(true))->Maskable(maskable),
        New<Img>()->Texture(defaultTexture)->Color(defaultColor)->Group(show(false))->Maskable(maskable)
            ->Transform(PlaceSquare(defaultSize)),
    };
    if (showLoading) {
        layers.push_back(New<Loading>()->Group(FadeWith(isLoading, false, false))->Maskable(maskable)
            ->Transform(PlaceSquare(0.5f)));
    }
    return New<Div>()->Children(layers);
}

// What fails leaves the icon. A run that has been cancelled may end late: then its picture is nobody's.
Task<> AsyncImg::Fetch(CancellationToken run) {
    Free();
    Handle<Draw::Texture> fetched;
    try {
        fetched = co_await get(run);
    } catch (...) {
    }
    if (!run.IsCancelled()) picture_.Set(fetched);
    else if (fetched) fetched->Destroy();
}

void AsyncImg::Free() {
    if (auto picture = picture_.Value()) picture->Destroy();
    picture_.Set(nullptr);
}

WidgetTransform AsyncImg::PlaceSquare(float size) const {
    Vector2 half = Vector2{size / aspectRatio, size} / 2, center{0.5f, 0.5f};
    return {center - half, center + half};
}

}  // namespace Vantrel::UI::Common
