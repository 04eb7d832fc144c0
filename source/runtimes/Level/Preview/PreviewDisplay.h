// The UI over a preview: the scroll view, with the printed numbers on it, and a bar that shows the position in the level.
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
    void ScrollTo(float fraction);  // from 0 for the beginning to 1 for the end
    std::vector<Routes::DebugEntry> MakeDebugEntries() override;

private:
    std::vector<RunElement> MakeElements() override;
    LevelPreviewRuntime& preview_;
    Handle<CanvasScroll> scroll_;
};

}  // namespace Vantrel::Runtimes::Level::Preview
