// Places the widgets of a display as the engine's scripts have written it down: the same count of numbers for each element.
#pragma once
#include <span>

#include "Display/RunDisplay.h"

namespace Vantrel::Runtimes {

// What scripts place counts from the middle of the play area, which is 2 high. The box keeps its size and is scaled to the
// height that they want, so that what lies in it never has to be laid out anew.
struct PlacedBox {
    Vector2 pivot, size;
    float rotation;

    // The box has this height before it is scaled; a width of 0 follows from the wanted size.
    UI::WidgetTransform Place(const Rect& playArea, Vector2 anchor, float height, float width = 0) const;
};

struct RunElement {
    int index;            // of its numbers
    float width, height;  // of its box, before it is scaled; a width of 0 follows from the numbers
    Handle<RunWidget> widget;
};

// Reads the numbers once, when it is mounted: what scripts write later changes nothing.
class RunLayout : public UI::CompositeWidget {
public:
    PROPERTY(Rect, playArea, PlayArea)  // in pixels
    PROPERTY(std::vector<float>, numbers, Numbers)
    PROPERTY(int, numbersPerElement, NumbersPerElement, 10)  // 9 where no element has an alignment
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
