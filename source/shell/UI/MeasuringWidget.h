// A widget that takes its size from its children, or scrolls over them: it is laid out anew whenever a child's measure has
// changed, and tells its parent when its own changes with that.
//
// Many children find their measures only while they are laid out. What they report then is answered by one more layout at
// the end; otherwise a long column would be laid out anew for each of its rows, each time within the one before.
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
    // Places the children, keeps its measure, and then lays each child out.
    virtual void Arrange() = 0;
    void SetMeasure(float& measure, float now) {
        if (!SameValue(std::exchange(measure, now), now)) ReportPreferredSize();
    }

private:
    Repeated layout_;
};

}  // namespace Vantrel::UI
