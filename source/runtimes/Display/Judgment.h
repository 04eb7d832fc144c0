// The word for the latest judgment, with a mark if the input was early or late. Each new input restarts the animation.
#pragma once
#include "Display/RunDisplay.h"

namespace Vantrel::Runtimes {

class Judgment : public StatWidget {
public:
    Judgment(const RunView& view, DisplayConfiguration configuration, float alignment)
        : StatWidget(view), configuration_(std::move(configuration)), alignment_(alignment) {}
    void Update() override;

protected:
    Handle<UI::Widget> Setup() override;

private:
    DisplayConfiguration configuration_;
    float alignment_;
    float errorMin_ = 0;           // in seconds
    Ref<float> sinceInput_;        // in seconds
    Ref<int> judgment_, errorSide_;  // -1 before the first judgment, 0 for a miss; the sign of the error, 0 for none
};

}  // namespace Vantrel::Runtimes
