// What scripts want done outside of their memory. Scripts run on many threads and touch nothing else: each call leaves a
// record here, and a system of the runtime carries it out on the main thread.
//
// Times are in seconds of level time. A loop or an effect is named by a number from 1 to 2 that its start has drawn.
#pragma once
#include <tuple>
#include <vector>

#include "Commands/Allowance.h"
#include "Commands/Sprite.h"
#include "base/String.h"

namespace Vantrel::Runtimes::Commands {

// DepthOrder puts these in order.
struct RenderCommand {
    TextureRectangle uv;
    CornerMatrix matrix;
    float z1, z2, z3, z4;
    int index;  // the entity's
    float a;
};

struct PaintCommand {
    PaintCommand(const Icon& icon, float x, float y, float size, float rotation, float z, float a);
    TextureRectangle foregroundUV, backgroundUV;
    CornerMatrix matrix;
    float z, a;
};

struct PrintCommand {
    // The value as a percentage, a time or a factor, by the format's code, or as it is.
    String GetText() const;

    float value, format, decimalPlaces;
    Vector2 anchor, pivot, size;
    float rotation, color, alpha, horizontalAlign, background;
};

struct PlayCommand {
    float id, distance;  // skipped when the clip has played within this many seconds
};
struct PlayScheduledCommand {
    float id, time, distance;
};
struct PlayLoopedCommand {
    float loopId, id;
};
struct PlayLoopedScheduledCommand {
    float loopId, id, startTime;
};
struct StopLoopedCommand {
    float loopId;
};
struct StopLoopedScheduledCommand {
    float loopId, endTime;
};

struct SpawnCommand {
    int archetype;
    std::vector<float> memory;  // becomes the entity's own; behind it, whether the entity asks to go
};

struct SpawnParticleEffectCommand {
    float particleId, id;
    CornerMatrix corners;
    float duration;
    bool isLooped;
};
struct MoveParticleEffectCommand {
    float particleId;
    CornerMatrix corners;
};
struct DestroyParticleEffectCommand {
    float particleId;
};

struct AddLifeScheduledCommand {
    int value;
    float time;
};

struct DebugLogCommand {
    int entityIndex, entityArchetype, callback;
    float time, value;
};

struct ExportValueCommand {
    int entityIndex, index;
    float value;
};
struct StreamSetCommand {
    float id, key, value;
};

// Scripts may fill another one in each frame, so what a flood has left is given back.
template <class Command> struct Queue : std::vector<Command> {
    using std::vector<Command>::operator=;
    size_t Room() const { return this->capacity() * sizeof(Command); }
    void clear() {
        if (Room() > 16 << 20) *this = Queue();
        else std::vector<Command>::clear();
    }
};

// A queue for each kind of command, in the order of the calls: queues.Of<PlayCommand>().
class CommandQueues {
public:
    template <class Command> Queue<Command>& Of() { return std::get<Queue<Command>>(queues_); }
    template <class Command> void Add(Command command) {
        constexpr size_t CountedAtOnce = 128, Weight = std::max<size_t>(sizeof(Command), 64);  // small ones are as much work
        auto& commands = Of<Command>();
        commands.push_back(std::move(command));
        if (commands.size() % CountedAtOnce == 0) Allowance::Take(CountedAtOnce * Weight);
    }
    // Takes over what the other holds, behind what is here. Gives the bytes for which the other keeps room.
    size_t Append(CommandQueues& other);

    bool needDespawn = false;  // an entity has asked to go
    bool debugPause = false;

private:
    template <class... Commands> using Queues = std::tuple<Queue<Commands>...>;
    Queues<RenderCommand, PaintCommand, PrintCommand, PlayCommand, PlayScheduledCommand, PlayLoopedCommand,
        PlayLoopedScheduledCommand, StopLoopedCommand, StopLoopedScheduledCommand, SpawnCommand, SpawnParticleEffectCommand,
        MoveParticleEffectCommand, DestroyParticleEffectCommand, AddLifeScheduledCommand, DebugLogCommand,
        ExportValueCommand, StreamSetCommand> queues_;
};

}  // namespace Vantrel::Runtimes::Commands
