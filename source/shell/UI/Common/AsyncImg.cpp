#include "UI/Common/AsyncImg.h"

#include "Assets/Assets.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"

namespace Vantrel::UI::Common {

Handle<Widget> AsyncImg::Setup() {
    auto loader = New<PictureLoader>(get, token);
    WatchAndTrigger(deps, [loader] { loader->Load(); });
    OnUnmount([loader] { loader->Drop(); });
    auto picture = loader->Picture();
    auto isLoading = loader->IsLoading();

    auto isShown = [&](bool hasPicture) {
        return Computed({isLoading, picture}, [=] {
            return !isLoading.Value() && static_cast<bool>(picture.Get()) == hasPicture;
        });
    };
    // An Img without a texture draws a plain rectangle. So while it fades out without its picture, it gets an invisible one.
    auto shown = Computed(picture, [](const Handle<Draw::Texture>& now) { return now ? now : Assets::Transparent.Get(); });
    std::vector<Handle<Widget>> layers{
        New<Img>()->Texture(shown)->Color(Color{1, 1, 1, 1})->ShownWhile(isShown(true))->Maskable(maskable),
        New<Img>()->Texture(defaultTexture)->Color(defaultColor)->ShownWhile(isShown(false))->Maskable(maskable)
            ->Transform(PlaceSquare(defaultSize)),
    };
    if (showLoading) {
        layers.push_back(New<Loading>()->ShownWhile(isLoading)->Maskable(maskable)
            ->Transform(PlaceSquare(0.5f)));
    }
    return New<Div>()->Children(layers);
}

WidgetTransform AsyncImg::PlaceSquare(float size) const {
    Vector2 half = Vector2{size / aspectRatio, size} / 2, center{0.5f, 0.5f};
    return {center - half, center + half};
}

}  // namespace Vantrel::UI::Common
