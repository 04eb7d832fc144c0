// For those who write engines: what their scripts log, a pause when a script asks for one, and how long every step of a run
// takes. It comes last among a run's systems, since it lists them, and works in debug mode alone.
#pragma once
#include "Debugging/Performance.h"
#include "Machine/Context.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes {

struct DebugLogEntry {
    String text;  // who has logged it: "12:Note.UpdateParallel"
    std::optional<float> time;  // none where no time passes
    float value;
};

class DebugSystem : public System {
public:
    DebugSystem(Runtime& runtime, Script::State& script, std::vector<String> archetypeNames);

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
    // A column for each name among the steps of the run's systems, the sum of their durations.
    struct Table {
        struct Column {
            String name;
            std::vector<const float*> sources;
        };
        void Add(const std::vector<System::Step>& steps);
        void Measure();
        Shared<PerformanceData> ToData(const char* type) const;

        std::vector<Column> columns;
        std::vector<Array<float>> rows;
    };
    void Flush();

    Runtime& runtime_;
    Script::State& script_;
    std::vector<String> archetypeNames_;
    bool recordsPerformance_;
    std::vector<DebugLogEntry> logs_;
    float time_ = 0;  // of the latest row
    Table prepare_, update_;
};

}  // namespace Vantrel::Runtimes
