// What lies over a preview: the view that scrolls it, with the numbers on it, and a bar that shows where in the level one is.
#pragma once
#include "Display/EndlessScreens.h"
#include "Level/Preview/LevelPreviewRuntime.h"

namespace Vantrel::Runtimes::Level::Preview {

class CanvasScroll;

class PreviewDisplay : public EndlessScreens {
public:
    explicit PreviewDisplay(LevelPreviewRuntime& preview);
    ~PreviewDisplay() override;

    void ShowDisplay() override;
    void UpdateDisplay() override;
    void HideDisplay() override;
    void ScrollTo(float fraction);  // of the whole way
    std::vector<Routes::DebugEntry> MakeDebugEntries() override;

private:
    std::vector<RunElement> MakeElements() override;
    LevelPreviewRuntime& preview_;
    Handle<CanvasScroll> scroll_;
};

}  // namespace Vantrel::Runtimes::Level::Preview
