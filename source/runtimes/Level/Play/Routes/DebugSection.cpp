#include "Level/Play/Routes/DebugSection.h"

#include "Assets/Assets.h"
#include "Debugging/DebugRouteUtils.h"
#include "Debugging/DebugRoutes.h"
#include "I18n/Runtimes.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::Runtimes::Level::Play {

using namespace Vantrel::UI::Common;
using namespace Runtimes::Routes;
using Routing::Route;
using Script::Block;
using Vantrel::UI::Widget;
using WidgetList = std::vector<Handle<Widget>>;

namespace {

String ArchetypeName(const LevelPlayContext& context, int archetype) { return context.callbacks.archetypes[archetype].name; }

Handle<Widget> BlockRow(Route& route, String title, std::span<const float> values) {
    return DebugRow(route, title, [title, values] { return DebugBlockRoute(title, values); });
}

// ---- Entities ----

// The blocks of one entity, each with its part. A spawned one has only memory, of its own.
Handle<Route> OpenEntity(LevelPlayRuntime& play, const ActiveEntity& entity) {
    struct Part {
        const char* title;
        Block block;
        int length;
    };
    auto make = [&play, entity](Route& route) {
        LevelPlayContext& context = play.Context();
        if (entity.index < 0) {
            std::span own(entity.own);
            return WidgetList{BlockRow(route, "Entity Memory", own.first(own.size() - 1)),
                BlockRow(route, "Entity Despawn", own.last(1))};
        }
        WidgetList rows;
        auto& sizes = context.script.sizes;
        for (auto [title, block, length] : {
                 Part{"Entity Memory", Block::EntityMemory, sizes.entityMemory},
                 Part{"Entity Data", Block::EntityData, sizes.entityData},
                 Part{"Entity Shared Memory", Block::EntitySharedMemory, sizes.entitySharedMemory},
                 Part{"Entity Info", Block::EntityInfo, 3},
                 Part{"Entity Despawn", Block::EntityDespawn, 1},
                 Part{"Entity Input", Block::EntityInput, 5},
                 Part{"Entity Score", Block::EntityScore, 1},
                 Part{"Entity Life", Block::EntityLife, 4},
             }) {
            if (block == Block::EntityInput && !context.callbacks.archetypes[entity.archetype].hasInput) continue;
            std::span all(context.script[block]);
            rows.push_back(BlockRow(route, title, all.subspan(static_cast<size_t>(length) * entity.index, length)));
        }
        return rows;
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

// Those that have spawned are pale.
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

// ---- Scripts ----

Handle<Route> OpenArchetype(LevelPlayContext& context, int archetype) {
    auto make = [&context, archetype](Route& route) {
        WidgetList rows;
        const char* names[] = {"preprocess", "spawnOrder", "shouldSpawn", "initialize", "updateSequential", "touch",
            "updateParallel", "terminate"};
        for (int i = Preprocess; i <= Terminate; ++i) {
            int node = context.callbacks.Get(archetype, i).node;
            Routing::MakeRoute open = [&context, node] { return New<DebugNodeRoute>(context.script.program, node); };
            rows.push_back(DebugRow(route, names[i - Preprocess], node < 0 ? nullptr : open));
        }
        return rows;
    };
    return New<DebugRowsRoute>(ArchetypeName(context, archetype), make);
}

Handle<Route> OpenArchetypes(const String& title, LevelPlayContext& context) {
    auto make = [&context](Route& route, int row) {
        auto open = [&context, row] { return OpenArchetype(context, row); };
        return New<Cols>()->Gap(60)->Children({DebugName(ArchetypeName(context, row)), DebugView(route, open)});
    };
    return New<DebugListRoute>(title, 60, static_cast<int>(context.callbacks.archetypes.size()), make);
}

constexpr std::pair<const char*, Block> Blocks[] = {
    {"Runtime Environment", Block::Environment},
    {"Runtime Update", Block::Update},
    {"Runtime Touch Array", Block::Touches},
    {"Runtime Skin Transform", Block::SkinTransform},
    {"Runtime Particle Transform", Block::ParticleTransform},
    {"Runtime Background", Block::Background},
    {"Runtime UI", Block::Interface},
    {"Runtime UI Configuration", Block::InterfaceConfiguration},
    {"Level Memory", Block::Memory},
    {"Level Data", Block::Data},
    {"Level Option", Block::Option},
    {"Level Bucket", Block::Bucket},
    {"Level Score", Block::Score},
    {"Level Life", Block::Life},
    {"Engine Rom", Block::Rom},
    {"Entity Data Array", Block::EntityData},
    {"Entity Shared Memory Array", Block::EntitySharedMemory},
    {"Entity Info Array", Block::EntityInfo},
    {"Entity Score Array", Block::EntityScore},
    {"Entity Life Array", Block::EntityLife},
    {"Archetype Life", Block::ArchetypeLife},
    {"Archetype Score", Block::ArchetypeScore},
};

}  // namespace

Routing::RouteSection MakeDebugSection(Route& route, LevelPlayRuntime& play) {
    LevelPlayContext& context = play.Context();
    WidgetList rows{DebugRouteUtils::CreatePerformanceDataRow(route.router, play.Debug())};
    auto add = [&](const char* title, auto open) {
        rows.push_back(DebugRow(route, title, [title, open] { return open(title); }));
    };
    add("Log", [&play](String title) { return DebugLogRoute(title, play.Debug().Logs()); });
    add("Archetypes", [&context](String title) { return OpenArchetypes(title, context); });
    add("Nodes", [&context](String title) { return DebugNodesRoute(title, context.script.program); });
    add("Spawn Queue", [&play](String title) { return OpenSpawnQueue(title, play); });
    add("Active Entities", [&play](String title) { return OpenActiveEntities(title, play); });
    for (auto& [title, block] : Blocks) rows.push_back(BlockRow(route, title, context.script[block]));
    return {Assets::Debug.Get(), I18n::Runtimes.Pause.Debug.Title, rows};
}

}  // namespace Vantrel::Runtimes::Level::Play
