#include "Machine/Blocks.h"

#include <algorithm>

namespace Vantrel::Runtimes::Script {
namespace {

using PerMode = std::array<int16_t, ModeCount>;  // play, watch, preview, tutorial; 0 if the mode has no such block

struct BlockInfo {
    PerMode ids, lengths;
    int Sizes::*multiplier = nullptr;  // the length is multiplied by this
    PerMode entityIds = {};            // numbers of the current entity's part; then the length is that of one part
};

// In the order of Block.
constexpr std::array<BlockInfo, BlockCount> Blocks{{
    {{10000, 10000, 10000, 10000}, {4096, 4096, 4096, 4096}},               // Temporary
    {{1000, 1000, 1000, 1000}, {9, 9, 6, 7}},                               // Environment
    {{1001, 1001, 0, 1001}, {5, 4, 0, 3}},                                  // Update
    {{0, 0, 1001, 0}, {0, 0, 2, 0}},                                        // Canvas
    {{1002, 0, 0, 0}, {}},                                                  // Touches: 15 for each touch of the frame
    {{1003, 1002, 1002, 1002}, {16, 16, 16, 16}},                           // SkinTransform
    {{1004, 1003, 0, 1003}, {16, 16, 0, 16}},                               // ParticleTransform
    {{1005, 1004, 0, 1004}, {8, 8, 0, 8}},                                  // Background
    {{1006, 1005, 1003, 1005}, {80, 100, 18, 36}},                          // Interface
    {{1007, 1006, 1004, 1006}, {10, 12, 4, 6}},                             // InterfaceConfiguration
    {{2000, 2000, 0, 2000}, {4096, 4096, 0, 4096}},                         // Memory
    {{2001, 2001, 2000, 2001}, {4096, 4096, 4096, 4096}},                   // Data
    {{2002, 2002, 2001, 0}, {1, 1, 1, 0}, &Sizes::options},                 // Option
    {{0, 0, 0, 2002}, {0, 0, 0, 1}},                                        // Instruction
    {{2003, 2003, 0, 0}, {6, 6, 0, 0}, &Sizes::buckets},                    // Bucket
    {{2004, 2004, 0, 0}, {12, 12, 0, 0}},                                   // Score
    {{2005, 2005, 0, 0}, {8, 8, 0, 0}},                                     // Life
    {{3000, 3000, 3000, 3000}, {1, 1, 1, 1}, &Sizes::rom},                  // Rom
    {{}, {1, 1, 0, 0}, &Sizes::entityMemory, {4000, 4000, 0, 0}},           // EntityMemory
    {{4101, 4101, 4100, 0}, {1, 1, 1, 0}, &Sizes::entityData, {4001, 4001, 4000, 0}},          // EntityData
    {{4102, 4102, 4101, 0}, {1, 1, 1, 0}, &Sizes::entitySharedMemory, {4002, 4002, 4001, 0}},  // EntitySharedMemory
    {{4103, 4103, 4102, 0}, {3, 3, 2, 0}, nullptr, {4003, 4003, 4002, 0}},  // EntityInfo
    {{}, {1, 0, 0, 0}, nullptr, {4004, 0, 0, 0}},                           // EntityDespawn
    {{}, {5, 3, 0, 0}, nullptr, {4005, 4004, 0, 0}},                        // EntityInput
    {{4106, 4105, 0, 0}, {1, 1, 0, 0}, nullptr, {4006, 4005, 0, 0}},        // EntityScore
    {{4107, 4106, 0, 0}, {4, 4, 0, 0}, nullptr, {4007, 4006, 0, 0}},        // EntityLife
    {{5000, 5000, 0, 0}, {4, 4, 0, 0}, &Sizes::archetypes},                 // ArchetypeLife
    {{5001, 5001, 0, 0}, {1, 1, 0, 0}, &Sizes::archetypes},                 // ArchetypeScore
}};

const BlockInfo& Info(Block block) { return Blocks[static_cast<int>(block)]; }

bool HostWrites(Block block, Mode mode) {
    return block == Block::Update || block == Block::Touches || (block == Block::EntityInfo && mode != Mode::Preview);
}

using enum Block;

// While the level runs, only callbacks that run one at a time may write these.
constexpr Permissions Shared = Writes(SkinTransform, ParticleTransform, Background, Memory, EntitySharedMemory);
// What preprocessing may write: Shared, and what describes the level, which scripts cannot change once it runs.
constexpr Permissions Level = Shared | Writes(Environment, Interface, InterfaceConfiguration, Data, Bucket, Score, Life,
    EntityData, EntityScore, EntityLife, ArchetypeLife, ArchetypeScore);

constexpr Permissions Play = Writes(Block::Temporary, EntityMemory, EntityDespawn, EntityInput) | Records | Pauses;
constexpr Permissions PlayWithOutput = Play | Spawns | Draws | PlaysNow | PlaysLater | Particles;
constexpr CallbackInfo PlayCallbacks[] = {
    {"Unknown", 0},
    {"Preprocess", Play | Level | PlaysNow | PlaysLater | ChangesLife},
    {"SpawnOrder", Play, true},
    {"ShouldSpawn", Play, true},
    {"Initialize", PlayWithOutput},
    {"UpdateSequential", PlayWithOutput | Shared},
    {"Touch", PlayWithOutput | Shared},
    {"UpdateParallel", PlayWithOutput},
    {"Terminate", PlayWithOutput},
};

constexpr Permissions Watch = Writes(Block::Temporary, EntityMemory) | Pauses;
constexpr Permissions WatchWithOutput = Watch | Draws | PlaysLater | Particles;
constexpr CallbackInfo WatchCallbacks[] = {
    {"Unknown", 0},
    {"Preprocess", Watch | Level | Writes(EntityInput) | Spawns | PlaysLater | ChangesLife},
    {"SpawnTime", Watch, true},
    {"DespawnTime", Watch, true},
    {"Initialize", WatchWithOutput},
    {"UpdateSequential", WatchWithOutput | Shared},
    {"UpdateParallel", WatchWithOutput},
    {"Terminate", WatchWithOutput},
    {"UpdateSpawn", Watch, true, true},
};

constexpr Permissions Preview = Writes(Block::Temporary);
constexpr CallbackInfo PreviewCallbacks[] = {
    {"Unknown", 0},
    {"Preprocess", Preview | Writes(Environment, Canvas, SkinTransform, Interface, InterfaceConfiguration, Data, EntityData,
        EntitySharedMemory)},
    {"Render", Preview | Draws | Prints},
};

constexpr Permissions Tutorial =
    Writes(Block::Temporary, SkinTransform, ParticleTransform, Background, Memory, Instruction) | Paints | Pauses;
constexpr Permissions TutorialWithOutput = Tutorial | Draws | PlaysNow | PlaysLater | Particles;
constexpr CallbackInfo TutorialCallbacks[] = {
    {"Unknown", 0},
    {"Preprocess", Tutorial | Writes(Environment, Interface, InterfaceConfiguration, Data)},
    {"Navigate", TutorialWithOutput},
    {"Update", TutorialWithOutput},
};

}  // namespace

const ModeInfo& ModeInfo::Of(Mode mode) {
    static const ModeInfo all[] = {{Mode::Play, PlayCallbacks}, {Mode::Watch, WatchCallbacks},
        {Mode::Preview, PreviewCallbacks}, {Mode::Tutorial, TutorialCallbacks}};
    return all[static_cast<int>(mode)];
}

ModeInfo::ModeInfo(Mode mode, std::span<const CallbackInfo> callbacks) : mode_(mode), callbacks_(callbacks) {
    for (const CallbackInfo& callback : callbacks.subspan(2)) afterPreprocessing_ |= callback.permissions;
    for (int i = 0; i < BlockCount; ++i) {
        auto block = static_cast<Block>(i);
        auto add = [&](int id, bool isOfEntity) {
            if (id) slots_.push_back({id, block, isOfEntity, HostWrites(block, mode)});
        };
        add(Blocks[i].ids[static_cast<int>(mode)], false);
        add(Blocks[i].entityIds[static_cast<int>(mode)], true);
    }
    std::sort(slots_.begin() + 1, slots_.end(), [](const NumberedBlock& a, const NumberedBlock& b) { return a.id < b.id; });
    slotOfId_.fill(-1);
    for (int slot = 0; slot < static_cast<int>(slots_.size()); ++slot) {
        slotOfId_[slots_[slot].id] = static_cast<int8_t>(slot);
        if (slots_[slot].block == EntityDespawn) despawnSlot_ = slot;
    }
}

bool ModeInfo::CanEver(Permissions act) const {
    return std::ranges::any_of(callbacks_, [&](const CallbackInfo& callback) { return callback.permissions & act; });
}

int ModeInfo::Length(Block block, const Sizes& sizes) const {
    const BlockInfo& info = Info(block);
    return info.lengths[static_cast<int>(mode_)] * (info.multiplier ? sizes.*info.multiplier : 1);
}

bool ModeInfo::IsPerEntity(Block block) { return Info(block).entityIds[0] != 0; }

bool ModeInfo::IsReadOnly(int slot, Permissions permissions) const {
    return slot < 0 || !((permissions | afterPreprocessing_) & Writes(slots_[slot].block));
}

bool ModeInfo::IsFixed(int slot, Permissions permissions) const {
    return slot < 0 || (!slots_[slot].isOfEntity && !slots_[slot].hostWrites && IsReadOnly(slot, permissions));
}

}  // namespace Vantrel::Runtimes::Script
