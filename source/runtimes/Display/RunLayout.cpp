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

Handle<Widget> RunLayout::Setup() {
    float unitsPerPixel = Canvas::CanvasSystem::Size().Value().y / Display::SafeArea().height;
    std::vector<Handle<Widget>> placed;
    for (auto& element : elements) placed.push_back(MakeElement(element, unitsPerPixel));
    return New<Div>()->Transform(RuntimeUtils::GetUITransform(playArea))->Children(placed);
}

// Scripts count from the middle of the play area, which is 2 high. The box keeps its size and is scaled to the height that
// they want, so that what lies in it never has to be laid out anew.
Handle<Widget> RunLayout::MakeElement(const RunElement& element, float unitsPerPixel) const {
    std::span n = std::span(numbers).subspan(static_cast<size_t>(numbersPerElement) * element.index, numbersPerElement);
    Vector2 anchor{n[0], n[1]}, pivot{n[2], n[3]}, size{n[4], n[5]};
    float rotation = n[6], alpha = n[7];
    bool hasBackground = n.back() != 0;

    float aspect = playArea.width / playArea.height;
    Vector2 place{(anchor.x / aspect + 1) * 0.5f, (anchor.y + 1) * 0.5f};
    float width = element.width != 0 ? element.width : size.y == 0 ? 0 : size.x / size.y * element.height;
    Vector2 half{width / 2, element.height / 2};
    float scale = size.y * playArea.height * unitsPerPixel / element.height * 0.5f;
    auto transform = Computed(element.widget->scale, [=](float own) {
        return WidgetTransform{place, place, Vector2{} - half, half, scale * own, rotation, pivot};
    });
    std::vector<Handle<Widget>> parts;
    if (hasBackground) parts.push_back(New<Bg>()->Color(Theme::Main::Surface));
    parts.push_back(element.widget);
    return New<Div>()->Transform(transform)->Group(alpha, true, true)->Children(parts);
}

void RunLayout::Update() {
    for (auto& element : elements) element.widget->Update();
}

}  // namespace Vantrel::Runtimes::UI
