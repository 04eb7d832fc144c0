// What the display shows of a run, whatever its kind, and the base of the widgets that show it. They do not look by
// themselves: their owner calls Update when there is something new.
#pragma once
#include "Core/EngineConfiguration.h"
#include "Running/Runtime.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Runtimes {

// Something on the display of any run.
class RunWidget : public UI::CompositeWidget {
public:
    virtual void Update() = 0;
    virtual void Forget() {}  // what came before a jump

    // Multiplied into what the scripts want for it: judgments and combos grow and shrink, texts and bars come and go.
    const Ref<float> scale{1.0f};
    const Ref<UI::WidgetGroup> look{UI::WidgetGroup()};
};

// Where widgets that show the score and the music look.
struct RunView {
    const Runtime& run;
    const IStatRuntime& stats;
    const IBgmRuntime& bgm;

    const Stats::Stat& Stat() const { return stats.Stat(); }
    // Seconds since a part of the stat has changed; 0 while it never has.
    float Since(float time) const { return time == Stats::Never ? 0 : run.Time() - time; }
};
class StatWidget : public RunWidget {
public:
    explicit StatWidget(const RunView& view) : view_(view) {}

protected:
    RunView view_;
};

// What the player has chosen for this engine, over what the engine brings.
struct DisplayConfiguration {
    String scope, engine;
    Shared<Core::EngineConfiguration::ConfigurationUI> ui;
};

}  // namespace Vantrel::Runtimes
