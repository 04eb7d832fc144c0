// The operations that act outside of the script.
#include "Machine/Operations.h"

namespace Vantrel::Runtimes::Script::Operations {

using namespace Commands;

static constexpr int MaxStrips = 65536;  // of a curved quad

static CornerMatrix Corners(const float* xy) {
    return CornerMatrix::Of(xy[0], xy[1], xy[2], xy[3], xy[4], xy[5], xy[6], xy[7]);
}

// Finds the sprite, and the corners to which the skin moves it. Null if it is missing or the callback may not draw.
static const Sprite* FindSprite(Context& context, const float* arguments, CornerMatrix& corners) {
    if (!context.May(Draws)) return nullptr;
    auto found = context.state->skinSprites.find(arguments[0]);
    if (found == context.state->skinSprites.end()) return nullptr;
    corners = found->second.Transform(Corners(arguments + 1));
    return &found->second;
}

static void AddQuad(Context& context, TextureRectangle uv, const CornerMatrix& corners, float z1, float a, const float* z) {
    context.commands->Add(RenderCommand{uv, corners, z1, z[0], z[1], z[2], context.entity.index, a});
}

void Draw(Context& context, Arguments<14> arguments) {
    CornerMatrix corners;
    const Sprite* sprite = FindSprite(context, arguments.data(), corners);
    if (sprite) AddQuad(context, sprite->uv, corners, arguments[9], arguments[10], &arguments[11]);
}

// Cuts the quad into strips between two opposite edges, either of which may be bent towards a control point. The strips
// follow each other upwards, between the left and right edges, or rightwards, between the bottom and top ones.
enum Direction { Upwards, Rightwards };
static void DrawCurved(Context& context, const float* arguments, Direction direction, bool bendsFirst, bool bendsSecond) {
    CornerMatrix quad;
    const Sprite* sprite = FindSprite(context, arguments, quad);
    if (!sprite) return;
    int count = std::min(ToInt(arguments[11]), MaxStrips);
    const float* nextArgument = arguments + 12;
    struct Edge {
        Vector2 from, to, control;
        bool isBent;
        Vector2 At(float t) const {
            return isBent ? DrawUtils::GetQuadraticBezierPoint(from, to, control, t) : DrawUtils::GetLinearPoint(from, to, t);
        }
    };
    auto edge = [&](Vector2 from, Vector2 to, bool isBent) {
        Edge made{from, to, {}, isBent};
        if (isBent) {
            float u = (nextArgument[0] + 1) * 0.5f, v = (nextArgument[1] + 1) * 0.5f;
            nextArgument += 2;
            made.control = DrawUtils::GetLinearPoint(DrawUtils::GetLinearPoint(quad.P1(), quad.P4(), u),
                DrawUtils::GetLinearPoint(quad.P2(), quad.P3(), u), v);
        }
        return made;
    };
    Edge first = edge(quad.P1(), direction == Upwards ? quad.P2() : quad.P4(), bendsFirst);
    Edge second = edge(direction == Upwards ? quad.P4() : quad.P2(), quad.P3(), bendsSecond);

    for (int i = 0; i < count; ++i) {
        float start = static_cast<float>(i) / static_cast<float>(count);
        float end = static_cast<float>(i + 1) / static_cast<float>(count);
        TextureRectangle uv = sprite->uv;
        CornerMatrix strip;
        if (direction == Upwards) {
            strip = CornerMatrix::Of(first.At(start), first.At(end), second.At(end), second.At(start));
            uv.z = sprite->uv.z + start * (sprite->uv.w - sprite->uv.z);
            uv.w = sprite->uv.z + end * (sprite->uv.w - sprite->uv.z);
        } else {
            strip = CornerMatrix::Of(first.At(start), second.At(start), second.At(end), first.At(end));
            uv.x = sprite->uv.x + start * (sprite->uv.y - sprite->uv.x);
            uv.y = sprite->uv.x + end * (sprite->uv.y - sprite->uv.x);
        }
        AddQuad(context, uv, strip, arguments[9], arguments[10], nextArgument);
    }
}

void DrawCurvedL(Context& context, Arguments<17> arguments) { DrawCurved(context, arguments.data(), Upwards, true, false); }
void DrawCurvedR(Context& context, Arguments<17> arguments) { DrawCurved(context, arguments.data(), Upwards, false, true); }
void DrawCurvedLR(Context& context, Arguments<19> arguments) { DrawCurved(context, arguments.data(), Upwards, true, true); }
void DrawCurvedB(Context& context, Arguments<17> arguments) { DrawCurved(context, arguments.data(), Rightwards, true, false); }
void DrawCurvedT(Context& context, Arguments<17> arguments) { DrawCurved(context, arguments.data(), Rightwards, false, true); }
void DrawCurvedBT(Context& context, Arguments<19> arguments) { DrawCurved(context, arguments.data(), Rightwards, true, true); }

void Paint(Context& context, float id, float x, float y, float size, float rotation, float z, float a) {
    auto icon = context.state->instructionIcons.find(id);
    if (!context.May(Paints) || icon == context.state->instructionIcons.end()) return;
    context.commands->Add(PaintCommand(icon->second, x, y, size, rotation, z, a));
}

void Print(Context& context, Arguments<14> arguments) {
    if (!context.May(Prints)) return;
    auto pair = [&](int i) { return Vector2{arguments[i], arguments[i + 1]}; };
    context.commands->Add(PrintCommand{arguments[0], arguments[1], arguments[2], pair(3), pair(5), pair(7), arguments[9],
        arguments[10], arguments[11], arguments[12], arguments[13]});
}

static float NewId(Context& context) { return Random(context, 1, 2); }

void Play(Context& context, float id, float distance) {
    if (context.May(PlaysNow) && HasEffectClip(context, id)) context.commands->Add(PlayCommand{id, distance});
}

void PlayScheduled(Context& context, float id, float time, float distance) {
    if (context.May(PlaysLater) && HasEffectClip(context, id)) {
        context.commands->Add(PlayScheduledCommand{id, time, distance});
    }
}

float PlayLooped(Context& context, float id) {
    if (!context.May(PlaysNow) || !HasEffectClip(context, id)) return 0;
    float loopId = NewId(context);
    context.commands->Add(PlayLoopedCommand{loopId, id});
    return loopId;
}

float PlayLoopedScheduled(Context& context, float id, float startTime) {
    if (!context.May(PlaysLater) || !HasEffectClip(context, id)) return 0;
    float loopId = NewId(context);
    context.commands->Add(PlayLoopedScheduledCommand{loopId, id, startTime});
    return loopId;
}

void StopLooped(Context& context, float loopId) {
    if (context.May(PlaysNow)) context.commands->Add(StopLoopedCommand{loopId});
}

void StopLoopedScheduled(Context& context, float loopId, float endTime) {
    if (context.May(PlaysLater)) context.commands->Add(StopLoopedScheduledCommand{loopId, endTime});
}

float SpawnParticleEffect(Context& context, Arguments<11> arguments) {
    float id = arguments[0];
    if (!context.May(Particles) || !HasParticleEffect(context, id)) return 0;
    float particleId = NewId(context);
    context.commands->Add(
        SpawnParticleEffectCommand{particleId, id, Corners(&arguments[1]), arguments[9], arguments[10] != 0});
    return particleId;
}

void MoveParticleEffect(Context& context, Arguments<9> arguments) {
    if (context.May(Particles)) context.commands->Add(MoveParticleEffectCommand{arguments[0], Corners(&arguments[1])});
}

void DestroyParticleEffect(Context& context, float particleId) {
    if (context.May(Particles)) context.commands->Add(DestroyParticleEffectCommand{particleId});
}

bool CanSpawn(const State& state, float id) {
    return state.mode.CanEver(Spawns) && id >= 0 && id < static_cast<float>(state.sizes.archetypes) && std::trunc(id) == id;
}

void Spawn(Context& context, float id, std::span<const float> data) {
    if (!context.May(Spawns) || !CanSpawn(*context.state, id)) return;
    std::vector<float> memory(context.state->sizes.entityMemory + 1);
    Allowance::CountBytes(static_cast<int64_t>(memory.size() * sizeof(float)));
    std::ranges::copy(data.first(std::min(data.size(), memory.size() - 1)), memory.begin());
    context.commands->Add(SpawnCommand{static_cast<int>(id), std::move(memory)});
}

void AddLifeScheduled(Context& context, int value, float time) {
    if (context.May(ChangesLife)) context.commands->Add(AddLifeScheduledCommand{value, time});
}

void ExportValue(Context& context, int index, float value) {
    if (!context.May(Records) || context.entity.index == -1) return;
    context.commands->Add(ExportValueCommand{context.entity.index, index, value});
}

void StreamSet(Context& context, float id, float key, float value) {
    if (context.May(Records)) context.commands->Add(StreamSetCommand{id, key, value});
}

void DebugPause(Context& context) {
    if (context.state->isDebug && context.May(Pauses)) context.commands->debugPause = true;
}

void DebugLog(Context& context, float value) {
    if (!context.state->isDebug) return;
    const std::vector<float>& update = (*context.state)[Block::Update];
    context.commands->Add(DebugLogCommand{context.entity.index, context.entity.archetype, context.callback,
        update.empty() ? 0 : update[0], value});
}

}  // namespace Vantrel::Runtimes::Script::Operations
