#include "Display/ScoreElements.h"

#include "Display/Combo.h"
#include "Display/Judgment.h"
#include "Display/Metrics.h"
#include "Settings/Configurations.h"

namespace Vantrel::Runtimes {

std::vector<RunElement> MakeScoreElements(const RunView& view, const Core::LevelItem& level,
    const Core::EngineConfiguration& engineConfiguration, std::span<const float> numbers) {
    DisplayConfiguration configuration{engineConfiguration.ui->scope, level.engine->name, engineConfiguration.ui};
    auto& [scope, engine, ui] = configuration;
    auto primary = Configurations::Engine::UI::PrimaryMetric(scope, engine, ui->primaryMetric).Value();
    auto secondary = Configurations::Engine::UI::SecondaryMetric(scope, engine, ui->secondaryMetric).Value();

    // The ninth of an element's ten numbers is the alignment of its text.
    auto alignment = [&](int element) { return numbers[static_cast<size_t>(10 * element + 8)]; };
    return {
        {6, 0, 60, CreateMetricBarWidget(view, secondary)},
        {7, 0, 100, CreateMetricValueWidget(view, secondary, alignment(7))},
        {4, 0, 60, CreateMetricBarWidget(view, primary)},
        {5, 0, 100, CreateMetricValueWidget(view, primary, alignment(5))},
        {3, 0, 100, New<ComboText>(view, configuration, alignment(3))},
        {2, 0, 100, New<ComboValue>(view, configuration, alignment(2))},
        {1, 0, 100, New<Judgment>(view, configuration, alignment(1))},
    };
}

}  // namespace Vantrel::Runtimes
