#include "Level/Play/Routes/DebugSection.h"

#include "Debugging/ScriptRows.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::Runtimes::Level::Play {

using namespace UI::Common;
using namespace Runtimes::Routes;
using Routing::Route;

namespace {

// A spawned entity has no part in the level's blocks, only memory of its own.
Handle<Route> OpenEntity(LevelPlayRuntime& play, const ActiveEntity& entity) {
    auto make = [&play, entity](Route& route) {
        LevelPlayContext& context = play.Context();
        if (entity.index >= 0) {
            return MakeEntityRows(
                route, context.script, entity.index, context.callbacks.archetypes[entity.archetype].hasInput);
        }
        std::span own(entity.own);
        return DebugRows{DebugBlockRow(route, "Entity Memory", own.first(own.size() - 1)),
            DebugBlockRow(route, "Entity Despawn", own.last(1))};
    };
    return New<DebugRowsRoute>(Format("Entity {0}", play.Debug().GetEntityName(entity.index, entity.archetype)), make);
}

Handle<Route> OpenActiveEntities(const String& title, LevelPlayRuntime& play) {
    auto make = [&play](Route& route, int row) {
        auto& entity = play.Context().state.activeEntities[row];
        auto open = [&play, entity] { return OpenEntity(play, entity); };
        return New<Cols>()->Gap(60)->Children({
            DebugNumber(row), DebugName(play.Debug().GetEntityName(entity.index, entity.archetype)), DebugView(route, open),
        });
    };
    return New<DebugListRoute>(title, 60, static_cast<int>(play.Context().state.activeEntities.size()), make);
}

// Entities that have already spawned are pale.
Handle<Route> OpenSpawnQueue(const String& title, LevelPlayRuntime& play) {
    auto make = [&play](Route&, int row) {
        LevelPlayContext& context = play.Context();
        auto& color = row < context.state.spawnCount ? Theme::Text::Disabled : Theme::Text::Normal;
        int entity = context.spawnOrder[row];
        return New<Cols>()->Gap(40)->Children({
            DebugNumber(row, color), DebugName(play.Debug().GetEntityName(entity, context.entities[entity].archetype), color),
        });
    };
    return New<DebugListRoute>(title, 40, static_cast<int>(play.Context().spawnOrder.size()), make);
}

}  // namespace

Routing::RouteSection MakeDebugSection(Route& route, LevelPlayRuntime& play) {
    LevelPlayContext& context = play.Context();
    return Routes::MakeDebugSection(route, context.script, play.Debug(), {
        ArchetypesEntry(context.script, context.callbacks),
        NodesEntry(context.script.program),
        {"Spawn Queue", [&play](const String& title) { return OpenSpawnQueue(title, play); }},
        {"Active Entities", [&play](const String& title) { return OpenActiveEntities(title, play); }},
    });
}

}  // namespace Vantrel::Runtimes::Level::Play
