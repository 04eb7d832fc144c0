#include "Systems/BackgroundSystem.h"

#include "Assets/Screen.h"
#include "Canvas/CanvasSystem.h"
#include "Canvas/GlowSystem.h"
#include "Devices/CameraSystem.h"
#include "Extensions/Texture2DExtensions.h"
#include "Settings/Configurations.h"
#include "Theme/ThemeSystem.h"
#include "Values/HtmlColor.h"

namespace Vantrel::Runtimes {

namespace Chosen = Configurations::Background;

ChosenBackground::ChosenBackground(const Core::BackgroundItem& background, const Core::BackgroundConfiguration& configuration)
    : blur(Chosen::Blur(configuration.scope, background.name, configuration.blur).Value()),
      mask(HtmlColor::FromOrDefault(Chosen::Mask(configuration.scope, background.name, configuration.mask).Value())) {}

void ChosenBackground::Blur(Draw::Texture& picture, Vector2 size, Vector2 playArea) const {
    if (!(blur > 0)) return;
    float width = std::abs(size.x), height = std::abs(size.y);  // a mirrored picture has a negative size
    float strength = blur * std::min(playArea.x, playArea.y) / std::min(width, height);
    if (width == 0 || height == 0) {  // a script will show the picture later
        width = static_cast<float>(picture.Width());
        height = static_cast<float>(picture.Height());
        strength = blur;
    }
    Extensions::Blur(picture, width / height, strength);
}

Color GetBackdropColor(const Core::BackgroundData& data) {
    return HtmlColor::FromOrDefault(data.color, {0, 0, 0}).WithAlpha(1);
}

BackgroundSystem::BackgroundSystem(const Runtime& runtime, Script::State& script, const Rect& playArea,
    const Shared<Core::BackgroundItem>& item, Shared<Core::BackgroundData> data,
    const Shared<Core::BackgroundConfiguration>& configuration, Handle<Draw::Texture> image)
    : RunningSystem(runtime), script_(script), playArea_(playArea), data_(std::move(data)), chosen_(*item, *configuration),
      image_(std::move(image)) {
    picture_.Material().SetTexture("_MainTex", image_);
    mask_.Material().SetColor("_Color", chosen_.mask);
    // The whole screen, in world units.
    float scale = 2 / playArea_.height;
    Vector2 from = playArea_.Center() * -scale, to = from + Vector2{Screen::Width(), Screen::Height()} * scale;
    mask_.vertices = {{{from.x, to.y}}, {from}, {{to.x, from.y}}, {to}};
    mask_.Upload();
}

void BackgroundSystem::Prepare() {
    const std::vector<float>& c = script_[Script::Block::Background];
    // In pixels, along the picture's edges: a script may have turned it.
    Vector2 size = Vector2{std::hypot(c[6] - c[0], c[7] - c[1]), std::hypot(c[2] - c[0], c[3] - c[1])} / 2 * playArea_.height;
    Draw::SkipUnseenSmoothing(size.x, *image_);
    chosen_.Blur(*image_, size, playArea_.Size());
}

void BackgroundSystem::Start() {
    Camera::CameraSystem::SetTo(GetBackdropColor(*data_));
    Glow::GlowSystem::EnableRandom(false);
    Glow::GlowSystem::ClearRandom();
    Canvas::CanvasSystem::SetBackgroundAlpha(0);
}

void BackgroundSystem::Stop() {
    Camera::CameraSystem::SetToAlternatingBackground();
    Glow::GlowSystem::EnableRandom(true);
    Canvas::CanvasSystem::SetBackgroundAlpha(Theme::ThemeSystem::BackgroundAlpha);
}

void BackgroundSystem::Run() {
    const std::vector<float>& c = script_[Script::Block::Background];
    picture_.vertices.resize(4);
    auto corners = CornerMatrix::Of(c[0], c[1], c[2], c[3], c[4], c[5], c[6], c[7]);
    ProjectedVertex::Fill(picture_.vertices.data(), {0, 1, 0, 1}, corners, 1);
    picture_.Upload();
}

void BackgroundSystem::Replay() {
    picture_.vertices = marked_;
    picture_.Upload();
}

void BackgroundSystem::Render() {
    picture_.Draw({});
    mask_.Draw({});
}

}  // namespace Vantrel::Runtimes
