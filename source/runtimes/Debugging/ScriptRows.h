// What the pause screens of all kinds of runs show developers of an engine's scripts: their memory and their callbacks, as the
// script machine lists them for this kind of run.
#pragma once
#include "Debugging/DebugRoutes.h"
#include "Running/Callbacks.h"

namespace Vantrel::Runtimes::Routes {

using DebugRows = std::vector<Handle<UI::Widget>>;

// The section of a pause screen: what was measured and logged, what this kind of run has of its own, the run's blocks, and the rest.
// What has nothing to open is pale.
struct DebugEntry {
    const char* title;
    std::function<Handle<Routing::Route>(const String& title)> open;
};
Routing::RouteSection MakeDebugSection(
    Routing::Route& route, Script::State& script, const DebugSystem& debug, const std::vector<DebugEntry>& own,
    const std::vector<DebugEntry>& rest = {});

// A row for each block of which a level's entity has a part.
DebugRows MakeEntityRows(Routing::Route& route, Script::State& script, int entity, bool hasInput = true);

Handle<UI::Widget> DebugBlockRow(Routing::Route& route, String title, std::span<const float> values);

// These must outlive the section: the engine's program, one of its callbacks, and all archetypes with theirs.
DebugEntry NodesEntry(const Script::Program& program);
DebugEntry CallbackEntry(const char* title, const Script::Program& program, int node);
DebugEntry ArchetypesEntry(const Script::State& script, const Callbacks& callbacks);

}  // namespace Vantrel::Runtimes::Routes
