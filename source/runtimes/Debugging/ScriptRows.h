// The rows in which the pause screens of all kinds of runs show an engine's scripts to developers: their memory and their
// callbacks, as the script machine lists them for this kind of run.
#pragma once
#include "Debugging/DebugRoutes.h"
#include "Running/Callbacks.h"

namespace Vantrel::Runtimes::Routes {

using DebugRows = std::vector<Handle<UI::Widget>>;

// The debug section of a pause screen: the performance data, the log, the entries that only this kind of run has, its memory
// blocks, and the rest. Entries without `open` are pale.
struct DebugEntry {
    const char* title;
    std::function<Handle<Routing::Route>(const String& title)> open;
};
Routing::RouteSection MakeDebugSection(
    Routing::Route& route, Script::State& script, const DebugSystem& debug, const std::vector<DebugEntry>& runEntries,
    const std::vector<DebugEntry>& lastEntries = {});

// A row for each memory block in which a level's entity has a part.
DebugRows MakeEntityRows(Routing::Route& route, Script::State& script, int entity, bool hasInput = true);

Handle<UI::Widget> DebugBlockRow(Routing::Route& route, String title, std::span<const float> values);

// Entries for the engine's program, for one callback, and for all archetypes with their callbacks. What is passed in must
// outlive the section.
DebugEntry NodesEntry(const Script::Program& program);
DebugEntry CallbackEntry(const char* title, const Script::Program& program, int node);
DebugEntry ArchetypesEntry(const Script::State& script, const Callbacks& callbacks);

}  // namespace Vantrel::Runtimes::Routes
