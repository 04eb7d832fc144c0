#include "Debugging/ScriptRows.h"

#include "Assets/Assets.h"
#include "Debugging/DebugRouteUtils.h"
#include "I18n/Runtimes.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::Runtimes::Routes {

using namespace UI::Common;
using Routing::Route;
using Script::Block;
using UI::Widget;

// Indexed by Block. For blocks that tutorials or previews have, too, {0} becomes the name of what is run.
static constexpr const char* BlockTitles[Script::BlockCount] = {
    "Temporary Memory", "Runtime Environment", "Runtime Update", "Runtime Canvas", "Runtime Touch Array",
    "Runtime Skin Transform", "Runtime Particle Transform", "Runtime Background", "Runtime UI", "Runtime UI Configuration",
    "{0} Memory", "{0} Data", "{0} Option", "{0} Instruction", "Level Bucket", "Level Score", "Level Life", "Engine Rom",
    "Entity Memory", "Entity Data", "Entity Shared Memory", "Entity Info", "Entity Despawn", "Entity Input", "Entity Score",
    "Entity Life", "Archetype Life", "Archetype Score",
};
static constexpr const char* RunNames[Script::ModeCount] = {"Level", "Level", "Preview", "Tutorial"};

static String GetTitle(const Script::ModeInfo& mode, Block block) {
    return Format(BlockTitles[static_cast<int>(block)], RunNames[static_cast<int>(mode.Kind())]);
}

Handle<Widget> DebugBlockRow(Route& route, String title, std::span<const float> values) {
    return DebugRow(route, title, [title, values] { return DebugBlockRoute(title, values); });
}

static Handle<Widget> MakeRow(Route& route, const DebugEntry& entry) {
    String title = entry.title;
    return DebugRow(route, title, entry.open ? [title, open = entry.open] { return open(title); } : Routing::MakeRoute());
}

Routing::RouteSection MakeDebugSection(
    Route& route, Script::State& script, const DebugSystem& debug, const std::vector<DebugEntry>& runEntries,
    const std::vector<DebugEntry>& lastEntries) {
    DebugRows rows{DebugRouteUtils::CreatePerformanceDataRow(route.router, route.token, debug),
        MakeRow(route, {"Log", [&debug](const String& title) { return DebugLogRoute(title, debug.Logs()); }})};
    for (const DebugEntry& entry : runEntries) rows.push_back(MakeRow(route, entry));
    for (const Script::NumberedBlock& slot : script.mode.Slots()) {
        if (slot.isOfEntity || slot.block == Block::Temporary) continue;
        String title = GetTitle(script.mode, slot.block);
        bool isPerEntity = Script::ModeInfo::IsPerEntity(slot.block);
        rows.push_back(DebugBlockRow(route, isPerEntity ? Join(title, " Array") : title, script[slot.block]));
    }
    for (const DebugEntry& entry : lastEntries) rows.push_back(MakeRow(route, entry));
    return {Assets::Debug.Get(), I18n::Runtimes.Pause.Debug.Title, rows};
}

DebugRows MakeEntityRows(Route& route, Script::State& script, int entity, bool hasInput) {
    DebugRows rows;
    for (const Script::NumberedBlock& slot : script.mode.Slots()) {
        if (!slot.isOfEntity || (slot.block == Block::EntityInput && !hasInput)) continue;
        rows.push_back(DebugBlockRow(route, GetTitle(script.mode, slot.block), script.OfEntity(slot.block, entity)));
    }
    return rows;
}

DebugEntry NodesEntry(const Script::Program& program) {
    return {"Nodes", [&program](const String& title) { return DebugNodesRoute(title, program); }};
}

DebugEntry CallbackEntry(const char* title, const Script::Program& program, int node) {
    if (node < 0 || node >= program.EngineNodeCount()) return {title, nullptr};
    return {title, [&program, node](const String&) { return New<DebugNodeRoute>(program, node); }};
}

// Leaves out callback 0, which stands for code outside of callbacks.
static Handle<Route> OpenArchetype(const Script::State& script, const Archetype& archetype) {
    auto make = [&script, &archetype](Route& route) {
        DebugRows rows;
        for (int i = 1; i < std::ssize(script.mode.Callbacks()); ++i) {
            if (script.mode.Callbacks()[i].isOfEngine) continue;
            std::string name(script.mode.Callbacks()[i].name);
            name[0] = static_cast<char>(std::tolower(name[0]));
            rows.push_back(MakeRow(route, CallbackEntry(name.c_str(), script.program, archetype.callbacks[i].node)));
        }
        return rows;
    };
    return New<DebugRowsRoute>(archetype.name, make);
}

DebugEntry ArchetypesEntry(const Script::State& script, const Callbacks& callbacks) {
    auto make = [&](Route& route, int row) {
        const Archetype& archetype = callbacks.archetypes[row];
        auto open = [&script, &archetype] { return OpenArchetype(script, archetype); };
        return New<Cols>()->Gap(60)->Children({DebugName(archetype.name), DebugView(route, open)});
    };
    int count = static_cast<int>(callbacks.archetypes.size());
    return {"Archetypes", [make, count](const String& title) { return New<DebugListRoute>(title, 60, count, make); }};
}

}  // namespace Vantrel::Runtimes::Routes
