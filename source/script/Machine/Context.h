// What a script runs on: the state that all scripts of a run share, and each worker's own context over it.
//
//     State state(Mode::Play, sizes, ContextUtils::InitializeProgram(nodes));  // and fill its blocks, tables and resources
//     Context& context = state.GetContext();
//     context.Begin(Preprocess);  // by its number in the mode's callbacks
//     Optimize(context);
//     Code code = state.Compile(node, true);
//     context.Enter({.index = i, .archetype = archetype});  // and so on for every entity
//     if (code) context.Run(code);
//
//     context.Begin(0);  // what preprocessing has left stands still from here on
//     state.ForgetCode();
//     Optimize(context);
//     ... compile all other callbacks; RunParallel (Parallel.h) runs those that may share the cores
#pragma once
#include <memory>
#include <vector>

#include "Commands/Commands.h"
#include "Commands/IdMap.h"
#include "Machine/Blocks.h"
#include "Machine/Program.h"
#include "Timing/Tempo.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "jobs/Jobs.h"

namespace Vantrel::Runtimes::Script {

class Compiler;
class Context;
union Cell;

// One step of a running script. It ends by jumping to the next, so these four values never leave their registers: the
// place in the code, the free end of the value stack, the context, and the topmost value, which is not on the stack.
using Operation = float (*)(const Cell* at, float* stack, Context* context, float top);

// Running code is an operation, what it works on, the next operation, and so on.
union Cell {
    Operation operation;
    struct {
        union {
            float constant;
            int index;  // of a value in a block
        };
        int view;  // the place of the block's view within the context, in bytes; below 0 for a constant
    };
    int64_t jump;  // in cells, from the operation that jumps
};

// Where a compiled callback begins. One that would do nothing has no code.
struct Code {
    explicit operator bool() const { return start >= 0; }
    int start = -1;
};

// The values of a replay by their keys, which ascend.
using Stream = std::vector<std::pair<float, float>>;

// All that outlives a callback. The runtime fills it and reads it; scripts see the blocks.
class State {
public:
    State(Mode mode, const Sizes& sizes, Program program);
    ~State();
    State(const State&) = delete;

    // All of a block; where each entity has its own, one after another.
    std::vector<float>& operator[](Block block) { return blocks_[static_cast<int>(block)]; }
    const std::vector<float>& operator[](Block block) const { return blocks_[static_cast<int>(block)]; }
    // The part of one of the level's entities.
    std::span<float> OfEntity(Block block, int entity) {
        int length = mode.Length(block, sizes);
        return std::span((*this)[block]).subspan(static_cast<size_t>(length) * entity, length);
    }

    // The callback that begins at a node, with its value or without. Each is compiled once, until ForgetCode. An engine's
    // callback without a node has -1. Raises an Error for a program that is too long.
    Code Compile(int node, bool shouldDiscard);
    void ForgetCode();

    // Of worker 0, for what runs one at a time.
    Context& GetContext() { return GetContext(0); }

    // For RunParallel: a pass over many entities, in batches that any worker may take.
    void BeginPass(int batches);
    Context& BeginBatch(int worker, int callback, int batch);
    void EndPass();

    const ModeInfo& mode;
    const Sizes sizes;
    Program program;
    std::vector<Cell> code;

    std::vector<BPMChange> bpmChanges;
    std::vector<TimeScaleChange> timeScaleChanges;
    IdMap<Sprite> skinSprites;
    IdSet effectClips, particleEffects;
    IdMap<Icon> instructionIcons;
    IdMap<Stream> streams;
    bool isDebug = false;

    Commands::CommandQueues commands;
    uint32_t seed;  // of all random numbers; never 0

private:
    Context& GetContext(int worker);

    std::array<std::vector<float>, BlockCount> blocks_;
    std::array<std::unique_ptr<Context>, Jobs::WorkerSlots> contexts_;  // each made by its own worker
    std::vector<Commands::CommandQueues> batches_;
    uint32_t pass_ = 0;
    std::map<std::pair<int, bool>, Code> compiled_;
    std::unique_ptr<Compiler> compiler_;
};

// Whose callback runs. An entity that a script has spawned has no part in the level's blocks, but memory of its own.
struct Entity {
    int index = -1, archetype = -1;
    float* memory = nullptr;
    float* despawn = nullptr;
};

// What a script may touch of one block right now.
struct BlockView {
    float* values = nullptr;
    uint32_t readable = 0, writable = 0;
};

// One worker's view of the state, with memory, random numbers and stacks of its own: begin a callback, enter an entity, run its
// code. The members are for the machine; a runtime may set the random numbers.
class alignas(64) Context {
public:
    explicit Context(State& state);
    Context(const Context&) = delete;

    // Opens what the callback may use. Call it for every pass over the entities: blocks may have grown.
    void Begin(int callback);
    void Enter(const Entity& newEntity) {
        // Most follow one of the same level: then only the places of their parts differ.
        bool isAlike = entity.index >= 0 && newEntity.index >= 0;
        entity = newEntity;
        if (!isAlike) return OpenOwnBlocks();
        auto index = static_cast<size_t>(newEntity.index);
        for (int i = 0; i < ownCount; ++i) own[i].view->values = own[i].all.values + index * own[i].all.readable;
    }
    // The value of the callback; of no meaning for one that was compiled without.
    float Run(Code code);
    // The value of one instruction, from arguments as they lie on the stack.
    float Execute(OpCode opCode, std::span<const float> arguments);

    bool May(Permissions act) const { return permissions & act; }
    const BlockView& View(int slot) const { return views[slot + 1]; }
    const BlockView& ViewAt(int offset) const {
        return *reinterpret_cast<const BlockView*>(reinterpret_cast<const char*>(this) + offset);
    }
    static int ViewOffset(int slot) { return (slot + 1) * static_cast<int>(sizeof(BlockView)); }

    // Reading outside of a block gives 0, and writing there does nothing.
    float Read(int slot, int index) const {
        const BlockView& view = View(slot);
        return static_cast<uint32_t>(index) < view.readable ? view.values[index] : 0;
    }
    void Write(int slot, int index, float value) {
        const BlockView& view = View(slot);
        if (static_cast<uint32_t>(index) >= view.writable) return;
        view.values[index] = value;
        if (slot == despawnSlot && value != 0) commands->needDespawn = true;
    }

    uint32_t NextRandom() { return std::exchange(random, Random::After(random)); }

    // A block of which each entity has a part: where the view of the current one's lies, and how the first one's looks.
    struct OwnBlock {
        Block block;
        BlockView *view, all;
    };
    struct OpenBlock {
        float* stack;
        const Cell* exit;
    };

    std::array<BlockView, MaxSlots + 1> views;  // first, as code names them by their distance from here; one for no block
    float temporary[TemporaryLength] = {};
    OpenBlock* openBlock;
    State* state;
    Commands::CommandQueues* commands;  // where calls of this worker go
    Permissions permissions = 0;
    uint32_t pass = 0;  // the parallel pass that it has begun last
    uint32_t random;    // never 0
    int callback = 0, despawnSlot;
    Entity entity;
    std::array<OwnBlock, 8> own;
    int ownCount = 0;
    std::vector<float> stack;
    std::vector<OpenBlock> openBlocks;

private:
    void OpenOwnBlocks();
};

}  // namespace Vantrel::Runtimes::Script
