#include "Results/InputGraph.h"

#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Scroll.h"
#include "UI/Common/Texts.h"
#include "base/Numbers.h"
#include "loop/Display.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;

constexpr float BarWidth = 20, LineWidth = 5;
constexpr float NumbersHeight = 50;  // the height of the numbers below the graph

// Which elements of a row are on the screen, if each begins `distance` units after the one before.
struct VisibleRange {
    int first, last;
    VisibleRange(const Scene::Placement& place, float start, float distance, float width, int count) {
        Rect box = place.Bounds();
        float unit = box.width / std::max(place.size.x, 1.0f), from = -box.x / unit, to = (Display::Width() - box.x) / unit;
        first = std::max(ToInt(std::ceil((from - start - width) / distance)), 0);
        last = std::min(ToInt(std::floor((to - start) / distance)), count - 1);
    }
};

struct BarGraphic : Scene::Graphic {
    InputGraph::BarOf getBar;
    std::vector<Dep<Color>> colors;
    int count = 0;
    float blend = 0;  // where the axis is: 0 for the middle, 1 for the bottom

    BarGraphic() { isPointerTarget = false; }
    void Draw(Scene::Painter& painter) override {
        if (!getBar) return;
        const Scene::Placement& place = painter.Place();
        Rect area = place.LocalRect();
        float bottom = area.y + NumbersHeight + LineWidth, height = area.height - NumbersHeight - 2 * LineWidth;
        float axis = 0.5f - 0.5f * blend;
        VisibleRange visible(place, LineWidth, BarWidth, BarWidth, count);
        for (int i = visible.first; i <= visible.last; ++i) {
            auto [value, color] = getBar(i);
            value += blend * (std::abs(value) - value);
            float left = area.x + LineWidth + BarWidth * static_cast<float>(i);
            float from = bottom + height * axis, to = from + height * (1 - axis) * value;
            uint32_t tint = painter.Tint(colors[color].Get());
            auto corner = [&](float x, float y) {
                Vector2 pixel = place.toScreen.Map({x, y});
                return Scene::Vertex{pixel.x, pixel.y, 0, 0, 0, tint};
            };
            painter.Add(nullptr, {corner(left, from), corner(left, to), corner(left + BarWidth, to), corner(left + BarWidth, from)});
        }
    }
};

class Bars : public UI::NativeWidget {
public:
    Bars(const InputGraph& graph, std::vector<Dep<Color>> colors, Dep<float> blend)
        : getBar_(graph.getBar), colors_(std::move(colors)), barCount_(graph.barCount), inputCount_(graph.inputCount),
          blend_(std::move(blend)) {
        width = UI::Size::Preferred;
    }
    float GetPreferredWidth(float) override { return BarWidth * static_cast<float>(inputCount_) + 2 * LineWidth; }

    void Cull() override {
        NativeWidget::Cull();
        // Every twentieth input is numbered, but not near the end, where the total is.
        constexpr float Distance = 20 * BarWidth, Width = 120;
        VisibleRange visible(GetObject().Place(), Distance - Width / 2, Distance, Width, (inputCount_ - 9) / 20);
        for (auto& [index, mark] : std::map(marks_)) {
            if ((index < visible.first || index > visible.last) && marks_.erase(index)) mark->Unmount();
        }
        for (int i = visible.first; i <= visible.last; ++i) {
            if (marks_.contains(i)) continue;
            float middle = Distance * static_cast<float>(i + 1);
            auto mark = New<Lbl>()->Text(ToText(20 * (i + 1)))->Maskable(true)
                ->Transform({0, 0}, {0, 0}, {middle - Width / 2, 0}, {middle + Width / 2, 40});
            marks_.emplace(i, mark);
            MountLate(*mark);
        }
    }

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create<BarGraphic>("Bars"); }
    void Bind() override {
        auto& graphic = *GetObject().Get<BarGraphic>();
        graphic.getBar = getBar_;
        graphic.colors = colors_;
        graphic.count = barCount_;
        WatchAndTrigger(blend_, [&graphic](float now) { graphic.blend = now; });
    }
    void Unbind() override {
        for (auto& [index, mark] : std::exchange(marks_, {})) mark->Unmount();
    }

private:
    InputGraph::BarOf getBar_;
    std::vector<Dep<Color>> colors_;
    int barCount_, inputCount_;
    Dep<float> blend_;
    std::map<int, Handle<UI::Widget>> marks_;
};

}  // namespace

Handle<UI::Widget> InputGraph::Setup() {
    auto blend = Tween(Computed(isAbsolute, [](bool now) { return now ? 1.0f : 0.0f; }));
    std::vector<Dep<Color>> tweenedColors;
    for (auto& color : colors) tweenedColors.push_back(Tween(color));
    auto axis = Computed(blend, [](float t) {
        float height = 0.5f - 0.5f * t, lineBottom = NumbersHeight / 2 - LineWidth / 2 + (NumbersHeight + LineWidth) / 2 * t;
        return UI::WidgetTransform{{0, height}, {1, height}, {0, lineBottom}, {0, lineBottom + LineWidth}};
    });
    auto makeLine = [] { return New<Bg>()->Color(Theme::Text::Normal)->Maskable(true); };
    return New<Mask>()->Children({
        New<ScrollH>()->Children({
            New<Bars>(*this, tweenedColors, blend)->Children({
                makeLine()->Transform({0, 0}, {0, 1}, {0, NumbersHeight}, {LineWidth, 0}),
                makeLine()->Transform(axis),
                New<Lbl>()->Text(ToText(inputCount))->Maskable(true)->Alignment(Text::Anchor::MiddleRight)
                    ->Transform({1, 0}, {1, 0}, {-120, 0}, {0, 40}),
            }),
        }),
    });
}

}  // namespace Vantrel::Routes
