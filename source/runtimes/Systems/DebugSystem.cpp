#include "Systems/DebugSystem.h"

#include "Settings/Settings.h"
#include "UI/Developer/Developer.h"

namespace Vantrel::Runtimes {

constexpr size_t MostLogs = 100;

DebugSystem::DebugSystem(Runtime& runtime, Script::State& script, std::vector<String> archetypeNames, Tables tables)
    : runtime_(runtime), script_(script), archetypeNames_(std::move(archetypeNames)), tables_(std::move(tables)),
      recordsPerformance_(Settings::Developer::RecordPerformanceData.Value()) {}

String DebugSystem::GetEntityName(int index, int archetype) const {
    if (index == -1 && archetype == -1) return "Global";
    bool isKnown = archetype >= 0 && archetype < std::ssize(archetypeNames_);
    return Join(index < 0 ? String("Spawned") : ToText(index), ":", isKnown ? archetypeNames_[archetype] : "Unknown");
}

static Array<float> Measure(const std::vector<DebugSystem::Column>& columns) {
    std::vector<float> row;
    for (const auto& column : columns) {
        float sum = 0;
        for (const float* source : column.sources) sum += *source;
        row.push_back(sum);
    }
    return row;
}

void DebugSystem::Prepare() {
    if (script_.isDebug && recordsPerformance_) prepareRows_.push_back(Measure(tables_.prepare));
}

void DebugSystem::Start() {
    if (script_.isDebug) updateRows_.clear();
}

void DebugSystem::Update() {
    if (!script_.isDebug) return;
    Flush();
    if (recordsPerformance_ && !runtime_.IsPaused()) updateRows_.push_back(Measure(tables_.update));
}

void DebugSystem::Flush() {
    auto& logged = script_.commands.Of<Commands::DebugLogCommand>();
    std::vector<DebugLogEntry> entries;
    for (const auto& log : std::span(logged).last(std::min(logged.size(), MostLogs))) {
        String name = Join(GetEntityName(log.entityIndex, log.entityArchetype), ".", script_.mode.Callbacks()[log.callback].name);
        entries.push_back({name, log.time, log.value});
    }
    logged.clear();
    logs_.insert(logs_.begin(), entries.rbegin(), entries.rend());
    if (logs_.size() > MostLogs) logs_.resize(MostLogs);
    if (!logs_.empty()) UI::Developer::DebugLogValue.Set(logs_.front().value);

    // A script that asks during a pause gets its own when the run goes on.
    if (runtime_.IsPaused() || !script_.commands.debugPause) return;
    script_.commands.debugPause = false;
    runtime_.Pause();
}

static Shared<PerformanceData> CreateTable(
    const char* type, const std::vector<DebugSystem::Column>& columns, const std::vector<Array<float>>& rows) {
    std::vector<String> names;
    for (const auto& column : columns) names.push_back(column.name);
    return PerformanceData{type, names, rows};
}

std::vector<Shared<PerformanceData>> DebugSystem::CreatePerformanceData() const {
    return {CreateTable("Prepare", tables_.prepare, prepareRows_), CreateTable("Update", tables_.update, updateRows_)};
}

}  // namespace Vantrel::Runtimes
