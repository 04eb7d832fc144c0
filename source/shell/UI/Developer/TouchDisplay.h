// A touch, drawn as a ring with a trail that shows where it came from since the last frame.
#pragma once
#include "Devices/TouchSystem.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::UI::Developer {

class TouchDisplay : public CompositeWidget {
public:
    void Update(const Touch::Touch& touch);
    void Hide() { info_.Set({{-1, -1}, {-1, -1}, 0, 0}); }
    Layer GetLayer() const override { return Layer::Developer; }

protected:
    Handle<Widget> Setup() override;

private:
    // The ends of the trail, in fractions of the safe area. The length is half the distance between them, in fractions of
    // the safe area's width; the angle is in degrees.
    struct Info {
        Vector2 head, tail;
        float length = 0, angle = 0;
        bool operator==(const Info&) const = default;
    };
    Ref<Info> info_{Info()};
};

}  // namespace Vantrel::UI::Developer
