#include "Level/Watch/DebugSection.h"

#include "Debugging/ScriptRows.h"
#include "Level/Watch/Systems/EntitySystems.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::Runtimes::Level::Watch {

using namespace UI::Common;
using namespace Runtimes::Routes;
using Routing::Route;

namespace {

// An entity that scripts have spawned has no part in the level's blocks, only memory of its own.
Handle<Route> OpenEntity(String name, LevelWatchContext& context, int entity) {
    auto make = [&context, entity](Route& route) {
        if (entity < 0) return DebugRows{DebugBlockRow(route, "Entity Memory", context.spawned[-entity - 2].memory)};
        return MakeEntityRows(route, context.script, entity);
    };
    return New<DebugRowsRoute>(Join("Entity ", name), make);
}

Handle<Route> OpenActiveEntities(const String& title, LevelWatchRuntime& watch) {
    auto make = [&watch](Route& route, int row) {
        int entity = watch.Lifetimes().GetActive(row);
        String name = watch.Debug().GetEntityName(entity, watch.Context().ToScriptEntity(entity).archetype);
        return New<Cols>()->Gap(60)->Children({DebugNumber(row), DebugName(name), DebugView(route, [=, &watch] {
            return OpenEntity(name, watch.Context(), entity);
        })});
    };
    return New<DebugListRoute>(title, 60, watch.Lifetimes().ActiveCount(), make);
}

Handle<Route> OpenStream(const String& title, const Script::Stream& stream) {
    return New<DebugListRoute>(title, 40, static_cast<int>(stream.size()), [&stream](Route&, int row) {
        auto [key, value] = stream[row];
        return New<Cols>()->Gap(40)->Children({DebugValue(key)->Alignment(Vantrel::Text::Anchor::MiddleRight), DebugValue(value)});
    });
}

Handle<Route> OpenStreams(const String& title, const IdMap<Script::Stream>& streams) {
    std::vector<const std::pair<const float, Script::Stream>*> rows;
    for (const auto& stream : streams) rows.push_back(&stream);
    return New<DebugListRoute>(title, 60, static_cast<int>(rows.size()), [rows](Route& route, int row) {
        const auto& [id, stream] = *rows[row];
        String name = Format("Stream {0}", id);
        auto open = [name, &stream] { return OpenStream(name, stream); };
        return New<Cols>()->Gap(60)->Children({DebugName(name), DebugView(route, open)});
    });
}

}  // namespace

Routing::RouteSection MakeDebugSection(Route& route, LevelWatchRuntime& watch) {
    LevelWatchContext& context = watch.Context();
    return Routes::MakeDebugSection(route, context.script, watch.Debug(), {
        ArchetypesEntry(context.script, context.callbacks),
        CallbackEntry("updateSpawn", context.script.program, context.updateSpawn),
        NodesEntry(context.script.program),
        {"Active Entities", [&watch](const String& title) { return OpenActiveEntities(title, watch); }},
    }, {
        {"Streams", [&context](const String& title) { return OpenStreams(title, context.script.streams); }},
    });
}

}  // namespace Vantrel::Runtimes::Level::Watch
