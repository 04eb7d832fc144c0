// The numbers of a run that players like to watch, each as a bar and as a value: scores, accuracy, life, time, counts, and a
// strip that remembers how early and late the inputs were.
#pragma once
#include "Core/UI/Animation.h"
#include "Display/RunDisplay.h"

namespace Vantrel::Runtimes {

Handle<RunWidget> CreateMetricBarWidget(const RunView& view, Core::UI::Metric metric);
// The alignment is that of MonoText.
Handle<RunWidget> CreateMetricValueWidget(const RunView& view, Core::UI::Metric metric, float alignment);

// Shows timing errors from -200 to +200 ms. Each hit brightens the place of its error.
class ErrorHeatmapBar : public StatWidget {
public:
    using StatWidget::StatWidget;
    void Update() override;
    void Forget() override;

protected:
    Handle<UI::Widget> Setup() override;

private:
    void Brighten(float error);
    Handle<Draw::Texture> strip_;
    Ref<float> error_, sinceError_;
    float lastTime_ = Stats::Never;
};

}  // namespace Vantrel::Runtimes
