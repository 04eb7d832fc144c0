// What scripts ask the runtime to do. Scripts run on many threads and touch only their own memory: a call with any other
// effect leaves a command here, and a system of the runtime carries it out on the main thread.
//
// Times are in seconds of level time. A looped sound or a particle effect is identified by a random number from 1 to 2,
// which the script gets from the call that starts it.
#pragma once
#include <tuple>
#include <vector>

#include "Commands/Allowance.h"
#include "Commands/Sprite.h"
#include "base/String.h"

namespace Vantrel::Runtimes::Commands {

// Sorted by DepthOrder.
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
    // The value as text. `format` says whether it is a percentage, a time, a factor or a plain number.
    String GetText() const;

    float value, format, decimalPlaces;
    Vector2 anchor, pivot, size;
    float rotation, color, alpha, horizontalAlign, background;
};

struct PlayCommand {
    float id, distance;  // distance: skipped if the clip has played within this many seconds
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
    std::vector<float> memory;  // the entity's own memory, and at its end one more value: whether it asks to despawn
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

// Gives back its memory when it is cleared after a flood, as scripts may flood another queue in each frame.
template <class Command> struct Queue : std::vector<Command> {
    using std::vector<Command>::operator=;
    size_t AllocatedBytes() const { return this->capacity() * sizeof(Command); }
    void clear() {
        if (AllocatedBytes() > 16 << 20) *this = Queue();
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
        if (commands.size() % CountedAtOnce == 0) Allowance::CountBytes(CountedAtOnce * Weight);
    }
    // Appends the other's commands and clears them. Returns how many bytes the other still has allocated.
    size_t Append(CommandQueues& other);

    bool needDespawn = false;  // an entity has asked to despawn
    bool debugPause = false;

private:
    template <class... Commands> using Queues = std::tuple<Queue<Commands>...>;
    Queues<RenderCommand, PaintCommand, PrintCommand, PlayCommand, PlayScheduledCommand, PlayLoopedCommand,
        PlayLoopedScheduledCommand, StopLoopedCommand, StopLoopedScheduledCommand, SpawnCommand, SpawnParticleEffectCommand,
        MoveParticleEffectCommand, DestroyParticleEffectCommand, AddLifeScheduledCommand, DebugLogCommand,
        ExportValueCommand, StreamSetCommand> queues_;
};

}  // namespace Vantrel::Runtimes::Commands
