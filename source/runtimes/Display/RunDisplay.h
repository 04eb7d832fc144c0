// What displays show of a run of any kind, and the base of the widgets that show it. Widgets do not watch the run: their
// owner calls Update when something has changed.
#pragma once
#include "Core/EngineConfiguration.h"
#include "Running/Runtime.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Runtimes {

// Something on the display of any run.
class RunWidget : public UI::CompositeWidget {
public:
    virtual void Update() = 0;
    virtual void Forget() {}  // drops what is shown from before a jump

    // Multiplied with the scale and opacity from the scripts: judgments and combos are animated, texts and bars fade.
    const Ref<float> scale{1.0f};
    const Ref<UI::WidgetGroup> look{UI::WidgetGroup()};
};

// What widgets read the score and the music from.
struct RunView {
    const Runtime& run;
    const IStatRuntime& stats;
    const IBgmRuntime& bgm;

    const Stats::Stat& Stat() const { return stats.Stat(); }
    // Seconds since `time`, when a part of the stat last changed. If it never has, they count from the level's start.
    float Since(float time) const { return run.Time() - (time == Stats::Never ? 0 : time); }
};
class StatWidget : public RunWidget {
public:
    explicit StatWidget(const RunView& view) : view_(view) {}

protected:
    RunView view_;
};

// Where the player's display settings for this engine are found, and the engine's defaults for them.
struct DisplayConfiguration {
    String scope, engine;
    Shared<Core::EngineConfiguration::ConfigurationUI> ui;
};

}  // namespace Vantrel::Runtimes
