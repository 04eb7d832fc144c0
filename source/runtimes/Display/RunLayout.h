// Places the widgets of a display by numbers that the engine's scripts have written, the same count for each element.
#pragma once
#include <span>

#include "Display/RunDisplay.h"

namespace Vantrel::Runtimes {

// A box that scripts have placed, in units from the middle of the play area, which is 2 high. It is laid out at a fixed
// height and then scaled to the wanted one, so its content never needs a new layout.
struct PlacedBox {
    Vector2 pivot, size;
    float rotation;

    // `height` and `width` are those of the box before scaling. A width of 0 is computed from `size`.
    UI::WidgetTransform Place(const Rect& playArea, Vector2 anchor, float height, float width = 0) const;
};

struct RunElement {
    int index;            // which group of numbers places it
    float width, height;  // of its box before scaling; a width of 0 is computed from the numbers
    Handle<RunWidget> widget;
};

// Reads the numbers once, when it is mounted: what scripts write later changes nothing.
class RunLayout : public UI::CompositeWidget {
public:
    PROPERTY(Rect, playArea, PlayArea)  // in pixels
    PROPERTY(std::vector<float>, numbers, Numbers)
    PROPERTY(int, numbersPerElement, NumbersPerElement, 10)  // 9 if the elements have no alignment
    PROPERTY(std::vector<RunElement>, elements, Elements)  // later ones are drawn over earlier ones

    void Update();
    void Forget();
    UI::Layer GetLayer() const override { return UI::Layer::Runtime; }

protected:
    Handle<UI::Widget> Setup() override;

private:
    Handle<UI::Widget> MakeElement(const RunElement& element) const;
};

}  // namespace Vantrel::Runtimes
