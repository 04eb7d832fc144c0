#include "Machine/Context.h"

#include <cfenv>

#include "Machine/Compiler.h"
#include "Machine/Linker.h"
#include "Machine/Machine.h"
#include "base/Error.h"
#include "base/Limits.h"
#include "base/Random.h"

namespace Vantrel::Runtimes::Script {

// Mixes the bits, so that neighbouring numbers lead to unrelated ones. Never returns 0.
static uint32_t Scatter(uint32_t number) {
    number = (number ^ number >> 16) * 0x85EBCA6B;
    number = (number ^ number >> 13) * 0xC2B2AE35;
    number ^= number >> 16;
    return number ? number : 1;
}

State::State(Mode mode, const Sizes& sizes, Program program)
    : mode(ModeInfo::Of(mode)), sizes(sizes), program(std::move(program)),
      seed(Random::After(Random::Below(std::numeric_limits<int>::max()) + 1u)) {  // without After, its highest bit would be 0
    int64_t total = 0;
    for (int i = 0; i < BlockCount; ++i) {
        auto block = static_cast<Block>(i);
        if (block == Block::Temporary) continue;  // the workers have their own
        int64_t length = this->mode.Length(block, sizes), count = ModeInfo::IsPerEntity(block) ? sizes.entities : 1;
        if (length < 0) throw Error("Invalid engine: blockLength=" + std::to_string(length));
        Limits::BlockValues.Check(total += length * count);
        blocks_[i].resize(length * count);
    }
    for (Block block : {Block::SkinTransform, Block::ParticleTransform}) {
        std::vector<float>& matrix = (*this)[block];
        for (size_t i = 0; i < matrix.size(); i += 5) matrix[i] = 1;
    }
    std::vector<float>& life = (*this)[Block::Life];
    if (!life.empty()) life[6] = life[7] = 1000;  // initial and maximum life
    std::ranges::fill((*this)[Block::ArchetypeScore], 1.0f);
    std::ranges::fill((*this)[Block::Instruction], -1.0f);
}

State::~State() = default;

Context& State::GetContext(int worker) {
    if (!contexts_[worker]) contexts_[worker] = std::make_unique<Context>(*this);
    return *contexts_[worker];
}

void State::BeginPass(int batchCount) {
    ++pass_;
    if (batchCount > static_cast<int>(batchCommands_.size())) batchCommands_.resize(batchCount);
}

Context& State::BeginBatch(int worker, int callback, int batch) {
    Context& context = GetContext(worker);
    if (std::exchange(context.pass, pass_) != pass_) context.Begin(callback);
    context.commands = &batchCommands_[batch];
    context.random = Scatter(Scatter(seed ^ pass_) + static_cast<uint32_t>(batch));
    return context;
}

void State::EndPass() {
    constexpr size_t MostKeptBytes = 64 << 20;
    size_t keptBytes = 0;
    for (Commands::CommandQueues& batch : batchCommands_) keptBytes += commands.Append(batch);
    if (keptBytes > MostKeptBytes) batchCommands_.clear();
}

Code State::Compile(int node, bool shouldDiscard) {
    if (node < 0 || node >= static_cast<int>(program.nodes.size())) return {};
    if (auto known = compiled_.find({node, shouldDiscard}); known != compiled_.end()) return known->second;
    if (!compiler_) compiler_ = std::make_unique<Compiler>(program, mode);
    const Chunk& chunk = compiler_->Compile(node, shouldDiscard);
    return compiled_[{node, shouldDiscard}] = chunk.bytes.empty() ? Code() : Link(chunk, mode, code);
}

void State::ForgetCode() {
    compiled_.clear();
    compiler_.reset();
    code.clear();
}

Context::Context(State& state)
    : state(&state), commands(&state.commands), random(state.seed), despawnSlot(state.mode.DespawnSlot()),
      stack(state.program.ValueDepth() + 2), openBlocks(state.program.BlockDepth() + 1) {
    Begin(0);
}

void Context::Begin(int newCallback) {
    std::fesetenv(FE_DFL_ENV);  // some libraries make all threads flush denormal numbers to 0
    callback = newCallback;
    permissions = state->mode.Callbacks()[callback].permissions;
    views[0] = {};
    ownBlockCount = 0;
    for (size_t slot = 0; slot < state->mode.Slots().size(); ++slot) {
        const NumberedBlock& block = state->mode.Slots()[slot];
        std::span<float> values = (*state)[block.block];
        if (block.block == Block::Temporary) values = temporary;
        int length = block.isOfEntity ? state->mode.Length(block.block, state->sizes) : static_cast<int>(values.size());
        auto readable = static_cast<uint32_t>(length);
        views[slot + 1] = {values.data(), readable, May(Writes(block.block)) ? readable : 0};
        if (block.isOfEntity) ownBlocks[ownBlockCount++] = {block.block, &views[slot + 1], views[slot + 1]};
    }
    Enter({});
}

void Context::OpenOwnBlocks() {
    for (const OwnBlock& block : std::span(ownBlocks).first(ownBlockCount)) {
        const BlockView& firstPart = block.firstPart;
        if (entity.index >= 0) {
            *block.view = {firstPart.values + static_cast<size_t>(entity.index) * firstPart.readable, firstPart.readable,
                firstPart.writable};
            continue;
        }
        float* values = nullptr;
        if (block.block == Block::EntityMemory) values = entity.memory;
        if (block.block == Block::EntityDespawn) values = entity.despawn;
        *block.view = values ? BlockView{values, firstPart.readable, firstPart.writable} : BlockView();
    }
}

float Context::Run(Code code) {
    openBlocksEnd = openBlocks.data();
    const Cell* start = &state->code[code.start];
    try {
        float value = start->operation(start, stack.data(), this, 0);
        Allowance::Check();
        return value;
    } catch (Overuse& error) {  // tells the engine's author where to look
        error.subject = std::string(state->mode.Callbacks()[callback].name) + ", archetype " + std::to_string(entity.archetype);
        throw;
    }
}

float Context::Execute(OpCode opCode, std::span<const float> arguments) {
    Cell code[] = {{.operation = Find(opCode)}, {.operation = FindEnd()}};
    std::vector<float> values{0};
    values.insert(values.end(), arguments.begin(), arguments.end());
    float top = values.back();
    values.resize(arguments.size() + 2);
    return code[0].operation(code, values.data() + arguments.size(), this, top);
}

}  // namespace Vantrel::Runtimes::Script
