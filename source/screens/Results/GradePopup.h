// Shows the grade of a play across the screen: a band opens, the words unfold out of their capitals, and it closes again.
#pragma once
#include "Core/GameplayResult.h"
#include "UI/CompositeWidget.h"
#include "base/Cancellation.h"

namespace Vantrel::Routes {

class GradePopup : public UI::CompositeWidget {
public:
    explicit GradePopup(Core::Grade grade) : grade_(grade) {}
    // Input is blocked until it is over. The token is that of the screen below.
    static Task<> Show(Core::Grade grade, CancellationToken token);

protected:
    Handle<UI::Widget> Setup() override;

private:
    Task<> Animate(CancellationToken token);

    Core::Grade grade_;
    float width_ = 0;  // of the words, from the middle of their first capital
    Ref<UI::WidgetTransform> band_, words_;
};

}  // namespace Vantrel::Routes
