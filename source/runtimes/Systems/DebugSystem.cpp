#include "Systems/DebugSystem.h"

#include "Settings/Settings.h"
#include "UI/Developer/Developer.h"

namespace Vantrel::Runtimes {

constexpr size_t MostLogs = 100;

DebugSystem::DebugSystem(Runtime& runtime, Script::State& script, std::vector<String> archetypeNames)
    : runtime_(runtime), script_(script), archetypeNames_(std::move(archetypeNames)),
      recordsPerformance_(Settings::Developer::RecordPerformanceData.Value()) {
    prepare_.Add(runtime.Steps(&System::prepareSteps));
    update_.Add({{"t", &time_}});
    update_.Add(runtime.Steps(&System::updateSteps));
}

String DebugSystem::GetEntityName(int index, int archetype) const {
    if (index == -1 && archetype == -1) return "Global";
    bool isKnown = archetype >= 0 && archetype < std::ssize(archetypeNames_);
    return Join(index < 0 ? String("Spawned") : ToText(index), ":", isKnown ? archetypeNames_[archetype] : "Unknown");
}

void DebugSystem::Table::Add(const std::vector<System::Step>& steps) {
    for (const System::Step& step : steps) {
        auto column = std::ranges::find(columns, step.name, &Column::name);
        if (column == columns.end()) column = columns.insert(column, {step.name});
        column->sources.push_back(step.duration);
    }
}

void DebugSystem::Table::AddRow() {
    std::vector<float> row;
    for (const Column& column : columns) {
        float sum = 0;
        for (const float* source : column.sources) sum += *source;
        row.push_back(sum);
    }
    rows.push_back(row);
}

Shared<PerformanceData> DebugSystem::Table::ToData(const char* type) const {
    std::vector<String> names;
    for (const Column& column : columns) names.push_back(column.name);
    return PerformanceData{type, names, rows};
}

void DebugSystem::Prepare() {
    if (script_.isDebug && recordsPerformance_) prepare_.AddRow();
}

void DebugSystem::Start() {
    if (script_.isDebug) update_.rows.clear();
}

void DebugSystem::Update() {
    if (!script_.isDebug) return;
    HandleCommands();
    time_ = runtime_.Time();
    if (recordsPerformance_ && !runtime_.IsPaused()) update_.AddRow();
}

void DebugSystem::HandleCommands() {
    auto& logged = script_.commands.Of<Commands::DebugLogCommand>();
    std::vector<DebugLogEntry> entries;
    for (const auto& log : std::span(logged).last(std::min(logged.size(), MostLogs))) {
        String name = script_.mode.Callbacks()[log.callback].name;
        bool hasEntities = script_.mode.Kind() != Script::Mode::Tutorial, hasTime = script_.mode.Kind() != Script::Mode::Preview;
        if (hasEntities) name = Join(GetEntityName(log.entityIndex, log.entityArchetype), ".", name);
        entries.push_back({name, hasTime ? std::optional(log.time) : std::nullopt, log.value});
    }
    logged.clear();
    logs_.insert(logs_.begin(), entries.rbegin(), entries.rend());
    if (logs_.size() > MostLogs) logs_.resize(MostLogs);
    if (!logs_.empty()) UI::Developer::DebugLogValue.Set(logs_.front().value);

    // A pause that a script requests during another pause begins when the run goes on.
    if (runtime_.IsPaused() || !script_.commands.debugPause) return;
    script_.commands.debugPause = false;
    runtime_.Pause();
}

std::vector<Shared<PerformanceData>> DebugSystem::CreatePerformanceData() const {
    return {prepare_.ToData("Prepare"), update_.ToData("Update")};
}

}  // namespace Vantrel::Runtimes
