// What the pause screens of all kinds of runs show developers of an engine's scripts: their memory and their callbacks, as the
// script machine lists them for this kind of run.
#pragma once
#include "Debugging/DebugRoutes.h"
#include "Running/Callbacks.h"

namespace Vantrel::Runtimes::Routes {

using DebugRows = std::vector<Handle<Vantrel::UI::Widget>>;

// A row for each of the run's blocks, but for the temporary memory.
DebugRows MakeBlockRows(Routing::Route& route, Script::State& script);

// And for each block of which a level's entity has a part.
DebugRows MakeEntityRows(Routing::Route& route, Script::State& script, int entity, bool hasInput = true);

Handle<Vantrel::UI::Widget> DebugBlockRow(Routing::Route& route, String title, std::span<const float> values);

// A node with all that it uses; pale when it is none.
Handle<Vantrel::UI::Widget> DebugCallbackRow(Routing::Route& route, String title, const Script::Program& program, int node);

// All archetypes, each with its callbacks. Both must outlive the screen.
Handle<Routing::Route> DebugArchetypesRoute(String title, const Script::State& script, const Callbacks& callbacks);

}  // namespace Vantrel::Runtimes::Routes
