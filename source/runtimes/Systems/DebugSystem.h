// For those who write engines: what their scripts log, a pause when a script asks for one, and how long every step of a run
// takes. It comes last among a run's systems, and works in debug mode alone.
#pragma once
#include "Debugging/Performance.h"
#include "Machine/Context.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes {

struct DebugLogEntry {
    String text;  // who has logged it: "12:Note.UpdateParallel"
    float time, value;
};

class DebugSystem : public System {
public:
    // What to write down in each row of a table: the sum of some durations.
    struct Column {
        const char* name;
        std::vector<const float*> sources;
    };
    struct Tables {
        std::vector<Column> prepare, update;
    };
    DebugSystem(Runtime& runtime, Script::State& script, std::vector<String> archetypeNames, Tables tables);

    const std::vector<DebugLogEntry>& Logs() const { return logs_; }  // the latest 100, the last one first
    // By the number of the entity; -1 without an archetype for what runs for none.
    String GetEntityName(int index, int archetype) const;

    bool RecordsPerformance() const { return recordsPerformance_; }
    std::vector<Shared<PerformanceData>> CreatePerformanceData() const;

    void Prepare() override;
    void Start() override;
    void Skip(float, float) override { Flush(); }
    void Update() override;

private:
    using Rows = std::vector<Array<float>>;
    void Flush();

    Runtime& runtime_;
    Script::State& script_;
    std::vector<String> archetypeNames_;
    Tables tables_;
    bool recordsPerformance_;
    std::vector<DebugLogEntry> logs_;
    Rows prepareRows_, updateRows_;
};

}  // namespace Vantrel::Runtimes
