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
//     context.Begin(0);  // blocks that only preprocessing writes are constant from here on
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

// Linked code is a sequence of cells: an operation, its operands, the next operation, and so on.
union Cell {
    Operation operation;
    struct {
        union {
            float constant;
            int index;  // of a value in a block
        };
        int view;  // byte offset of the block's view within the context; negative for a constant
    };
    int64_t jump;  // in cells, from the operation that jumps; some operations keep a count here
};

// Where a compiled callback begins. A callback that would do nothing has no code.
struct Code {
    explicit operator bool() const { return start >= 0; }
    int start = -1;
};

// A replay's values with their keys, in ascending order of the keys.
using Stream = std::vector<std::pair<float, float>>;

// Everything that outlives a callback. The runtime fills it and reads it; scripts see the blocks.
class State {
public:
    State(Mode mode, const Sizes& sizes, Program program);
    ~State();
    State(const State&) = delete;

    // The values of a whole block. If each entity has a part of its own, the parts lie one after another.
    std::vector<float>& operator[](Block block) { return blocks_[static_cast<int>(block)]; }
    const std::vector<float>& operator[](Block block) const { return blocks_[static_cast<int>(block)]; }
    // The part that belongs to one of the level's entities.
    std::span<float> OfEntity(Block block, int entity) {
        int length = mode.Length(block, sizes);
        return std::span((*this)[block]).subspan(static_cast<size_t>(length) * entity, length);
    }

    // Compiles the callback that begins at a node, and keeps the code until ForgetCode. With `shouldDiscard`, it leaves no
    // value. A callback that the engine lacks is node -1, and has no code. Throws an Error if the program is too long.
    Code Compile(int node, bool shouldDiscard);
    void ForgetCode();

    // Worker 0's context, for callbacks that run one at a time.
    Context& GetContext() { return GetContext(0); }

    // For RunParallel: a pass over many entities, in batches that any worker may take.
    void BeginPass(int batchCount);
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
    std::vector<Commands::CommandQueues> batchCommands_;
    uint32_t pass_ = 0;
    std::map<std::pair<int, bool>, Code> compiled_;
    std::unique_ptr<Compiler> compiler_;
};

// The entity whose callback runs. One that a script has spawned has a negative index: it has no part in the level's blocks,
// but memory of its own.
struct Entity {
    int index = -1, archetype = -1;
    float* memory = nullptr;
    float* despawn = nullptr;
};

// A block as the running callback sees it: its values, and how many of them it may read and write.
struct BlockView {
    float* values = nullptr;
    uint32_t readable = 0, writable = 0;
};

// One worker's view of the state, with temporary memory, random numbers and stacks of its own: begin a callback, enter an
// entity, run its code. The members are for the machine, except that a runtime may seed `random`.
class alignas(64) Context {
public:
    explicit Context(State& state);
    Context(const Context&) = delete;

    // Sets the callback's permissions and its views of the blocks. Call it for every pass, as blocks may have grown.
    void Begin(int callback);
    void Enter(const Entity& newEntity) {
        // Usually the previous entity was one of the level's, too. Then only the addresses of the entity's parts change.
        bool areBothOfLevel = entity.index >= 0 && newEntity.index >= 0;
        entity = newEntity;
        if (!areBothOfLevel) return OpenOwnBlocks();
        auto index = static_cast<size_t>(newEntity.index);
        for (int i = 0; i < ownBlockCount; ++i) {
            ownBlocks[i].view->values = ownBlocks[i].firstPart.values + index * ownBlocks[i].firstPart.readable;
        }
    }
    // Returns the callback's value, which is meaningless if the callback was compiled with `shouldDiscard`.
    float Run(Code code);
    // Runs a single instruction, with its arguments as they would lie on the stack, and returns its value.
    float Execute(OpCode opCode, std::span<const float> arguments);

    bool May(Permissions act) const { return permissions & act; }
    const BlockView& View(int slot) const { return views[slot + 1]; }
    const BlockView& ViewAt(int offset) const {
        return *reinterpret_cast<const BlockView*>(reinterpret_cast<const char*>(this) + offset);
    }
    static int ViewOffset(int slot) { return (slot + 1) * static_cast<int>(sizeof(BlockView)); }

    // Reading outside a block returns 0, and writing there does nothing.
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

    // A block of which each entity has a part: the view of the current entity's part, and the view of the first entity's.
    struct OwnBlock {
        Block block;
        BlockView *view, firstPart;
    };
    // A Block of the script's control flow that is not over yet: where a Break out of it continues.
    struct OpenBlock {
        float* stack;
        const Cell* exit;
    };

    // Must be the first member: linked code refers to a view by its offset within the context. views[0] stands for no block.
    std::array<BlockView, MaxSlots + 1> views;
    float temporary[TemporaryLength] = {};
    OpenBlock* openBlocksEnd;
    State* state;
    Commands::CommandQueues* commands;  // where calls on this worker leave their commands
    Permissions permissions = 0;
    uint32_t pass = 0;  // the last parallel pass that this worker has taken part in
    uint32_t random;    // never 0
    int callback = 0, despawnSlot;
    Entity entity;
    std::array<OwnBlock, 8> ownBlocks;
    int ownBlockCount = 0;
    std::vector<float> stack;
    std::vector<OpenBlock> openBlocks;

private:
    void OpenOwnBlocks();
};

}  // namespace Vantrel::Runtimes::Script
