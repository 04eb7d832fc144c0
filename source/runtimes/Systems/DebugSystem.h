// For engine authors: collects what scripts log, pauses the run when a script asks for it, and measures every step of the
// run. It works only in debug mode, and must be added last, since its constructor lists the steps of the other systems.
#pragma once
#include "Debugging/Performance.h"
#include "Machine/Context.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes {

struct DebugLogEntry {
    String text;  // the entity and callback that have logged it: "12:Note.UpdateParallel"
    std::optional<float> time;  // none in previews, where no time passes
    float value;
};

class DebugSystem : public System {
public:
    DebugSystem(Runtime& runtime, Script::State& script, std::vector<String> archetypeNames);

    const std::vector<DebugLogEntry>& Logs() const { return logs_; }  // the latest 100, newest first
    // For example "12:Note". An index below 0 stands for a spawned entity; if both are -1, no entity was running.
    String GetEntityName(int index, int archetype) const;

    bool RecordsPerformance() const { return recordsPerformance_; }
    std::vector<Shared<PerformanceData>> CreatePerformanceData() const;

    void Prepare() override;
    void Start() override;
    void Skip(float, float) override { HandleCommands(); }
    void Update() override;

private:
    // One column for each step name. Steps with the same name are added up.
    struct Table {
        struct Column {
            String name;
            std::vector<const float*> sources;
        };
        void Add(const std::vector<System::Step>& steps);
        void AddRow();
        Shared<PerformanceData> ToData(const char* type) const;

        std::vector<Column> columns;
        std::vector<Array<float>> rows;
    };
    void HandleCommands();

    Runtime& runtime_;
    Script::State& script_;
    std::vector<String> archetypeNames_;
    bool recordsPerformance_;
    std::vector<DebugLogEntry> logs_;
    float time_ = 0;  // of the latest row
    Table prepare_, update_;
};

}  // namespace Vantrel::Runtimes
