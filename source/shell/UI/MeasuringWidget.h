// A widget that takes its size from its children, or scrolls over them. It lays itself out again whenever a child's measure
// changes, and tells its parent if that changes its own measure.
//
// Many children only know their measure once they are laid out. However many of them report a change during a layout, just
// one more layout follows; otherwise a long column would be laid out again for each of its rows, recursively.
#pragma once
#include "UI/NativeWidget.h"
#include "UI/Repeated.h"
#include "base/SameValue.h"

namespace Vantrel::UI {

class MeasuringWidget : public NativeWidget {
public:
    void Layout() final;
    void OnChildrenPreferredSizeChanged() final;

protected:
    // Places the children, stores this widget's own measure, and then lays out each child.
    virtual void Arrange() = 0;
    void SetMeasure(float& measure, float now) {
        if (!SameValue(std::exchange(measure, now), now)) ReportPreferredSize();
    }

private:
    Repeated layout_;
};

}  // namespace Vantrel::UI
