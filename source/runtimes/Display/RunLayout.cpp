#include "Display/RunLayout.h"

#include "Canvas/CanvasSystem.h"
#include "Running/RuntimeUtils.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "loop/Display.h"

namespace Vantrel::Runtimes {

using namespace UI;
using namespace UI::Common;

WidgetTransform PlacedBox::Place(const Rect& playArea, Vector2 anchor, float height, float width) const {
    float unitsPerPixel = Canvas::CanvasSystem::Size().Value().y / Display::SafeArea().height;
    if (width == 0 && size.y != 0) width = size.x / size.y * height;
    Vector2 half{width / 2, height / 2};
    float scale = size.y * playArea.height * unitsPerPixel / height * 0.5f;
    return {anchor, anchor, Vector2{} - half, half, scale, rotation, pivot};
}

Handle<Widget> RunLayout::Setup() {
    std::vector<Handle<Widget>> placed;
    for (auto& element : elements) placed.push_back(MakeElement(element));
    return New<Div>()->Transform(RuntimeUtils::GetUITransform(playArea))->Children(placed);
}

Handle<Widget> RunLayout::MakeElement(const RunElement& element) const {
    std::span row = std::span(numbers).subspan(static_cast<size_t>(numbersPerElement) * element.index, numbersPerElement);
    auto [x, y, pivotX, pivotY, width, height, rotation, alpha] =
        std::array{row[0], row[1], row[2], row[3], row[4], row[5], row[6], row[7]};
    bool hasBackground = row.back() != 0;
    float aspect = playArea.width / playArea.height;
    WidgetTransform place = PlacedBox{{pivotX, pivotY}, {width, height}, rotation}.Place(
        playArea, {(x / aspect + 1) * 0.5f, (y + 1) * 0.5f}, element.height, element.width);
    auto transform = Computed(element.widget->scale, [place](float widgetScale) {
        WidgetTransform scaled = place;
        scaled.scale *= widgetScale;
        return scaled;
    });
    std::vector<Handle<Widget>> parts;
    if (hasBackground) parts.push_back(New<Bg>()->Color(Theme::Main::Surface));
    parts.push_back(element.widget);
    auto group = Computed(element.widget->look, [alpha](WidgetGroup look) { return WidgetGroup{.alpha = alpha} * look; });
    return New<Div>()->Transform(transform)->Group(group)->Children(parts);
}

void RunLayout::Update() {
    for (auto& element : elements) element.widget->Update();
}
void RunLayout::Forget() {
    for (auto& element : elements) element.widget->Forget();
}

}  // namespace Vantrel::Runtimes
