#include "Display/RunLayout.h"

#include "Canvas/CanvasSystem.h"
#include "Running/RuntimeUtils.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "loop/Display.h"

namespace Vantrel::Runtimes::UI {

using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;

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
    std::span n = std::span(numbers).subspan(static_cast<size_t>(numbersPerElement) * element.index, numbersPerElement);
    float aspect = playArea.width / playArea.height, alpha = n[7];
    bool hasBackground = n.back() != 0;
    WidgetTransform place = PlacedBox{{n[2], n[3]}, {n[4], n[5]}, n[6]}.Place(
        playArea, {(n[0] / aspect + 1) * 0.5f, (n[1] + 1) * 0.5f}, element.height, element.width);
    auto transform = Computed(element.widget->scale, [place](float own) {
        WidgetTransform scaled = place;
        scaled.scale *= own;
        return scaled;
    });
    std::vector<Handle<Widget>> parts;
    if (hasBackground) parts.push_back(New<Bg>()->Color(Theme::Main::Surface));
    parts.push_back(element.widget);
    auto group = Computed(element.widget->look, [alpha](WidgetGroup own) { return WidgetGroup{.alpha = alpha} * own; });
    return New<Div>()->Transform(transform)->Group(group)->Children(parts);
}

void RunLayout::Update() {
    for (auto& element : elements) element.widget->Update();
}
void RunLayout::Forget() {
    for (auto& element : elements) element.widget->Forget();
}

}  // namespace Vantrel::Runtimes::UI
