#include "Background/BackgroundPreview.h"

#include "Assets/Assets.h"
#include "Canvas/CanvasSystem.h"
#include "Internationalization/TextKeys.h"
#include "Running/ContextUtils.h"
#include "Running/RuntimeUtils.h"
#include "Systems/BackgroundSystem.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"

namespace Vantrel::Runtimes {
namespace {

using namespace UI::Common;

struct PreviewRoute : Routing::Route {
    Shared<Core::BackgroundItem> background;
    Color backdrop, mask;
    Handle<Draw::Texture> image;
    float aspect;  // of the play area
    Vector2 half;  // half the size of the image, in fractions of the play area

    PreviewRoute(Shared<Core::BackgroundItem> background, Color backdrop, Color mask, Handle<Draw::Texture> image,
        float aspect, Vector2 half)
        : background(std::move(background)), backdrop(backdrop), mask(mask), image(std::move(image)), aspect(aspect),
          half(half) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Preview; }
    Dep<String> MenuTitle() override { return I18n::Text(background->title); }

    Task<Routing::RouteContent> Setup() override {
        constexpr float Surrounding = 170;  // the width that a screen takes beside its content
        constexpr Vector2 middle{0.5f, 0.5f};
        auto getHeight = [aspect = aspect] {
            return Computed(Canvas::CanvasSystem::Size(), [aspect](Vector2 canvas) { return (canvas.x - Surrounding) / aspect; });
        };
        co_return Widgets({New<SizeContainer>()->FullWidth()->GetHeight(getHeight)->Children({
            New<Mask>()->Children({
                New<Bg>()->Color(backdrop)->Maskable(true),
                New<Img>()->Texture(image)->Color(Color{1, 1, 1, 1})->Maskable(true)->Transform(middle - half, middle + half),
                New<Bg>()->Color(mask)->Maskable(true),
            }),
        })});
    }
};

}  // namespace

Handle<ScreenRuntime> BackgroundPreview(Shared<Core::BackgroundItem> background, Shared<Core::BackgroundData> data,
    Shared<Core::BackgroundConfiguration> configuration, Handle<Draw::Texture> image) {
    Rect area = RuntimeUtils::GetPlayArea();
    float aspect = area.width / area.height;
    ChosenBackground chosen(*background, *configuration);
    // As in a level, where the play area is 2 high.
    auto corners = ContextUtils::InitializeRuntimeBackground(
        area, *data, {static_cast<float>(image->Width()), static_cast<float>(image->Height())});
    chosen.Blur(*image, {corners[4], corners[5]}, {aspect, 1});
    Vector2 half{corners[4] / aspect / 2, corners[5] / 2};
    return New<ScreenRuntime>("BackgroundPreview", [=, backdrop = GetBackdropColor(*data)] {
        return New<PreviewRoute>(background, backdrop, chosen.mask, image, aspect, half);
    });
}

}  // namespace Vantrel::Runtimes
