// The word for the latest judgment, with a mark when the input was early or late. Each new input moves it anew.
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
    Ref<int> judgment_, errorSide_;  // -1 before the first judgment, 0 for a miss; 1 for a positive error, -1 for a negative
};

}  // namespace Vantrel::Runtimes
