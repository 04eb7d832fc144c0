// What scripts see of a run: numbered blocks of memory, and what each callback may write and do. The four kinds of run
// differ only in the tables of Blocks.cpp.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace Vantrel::Runtimes::Script {

enum class Mode : uint8_t { Play, Watch, Preview, Tutorial };
inline constexpr int ModeCount = 4;

enum class Block : uint8_t {
    Temporary,  // scratch memory, one for each worker; the script's own call stack lies at its end
    Environment, Update, Canvas, Touches, SkinTransform, ParticleTransform, Background, Interface, InterfaceConfiguration,
    Memory, Data, Option, Instruction, Bucket, Score, Life, Rom,
    EntityMemory, EntityData, EntitySharedMemory, EntityInfo, EntityDespawn, EntityInput, EntityScore, EntityLife,
    ArchetypeLife, ArchetypeScore,
};
inline constexpr int BlockCount = static_cast<int>(Block::ArchetypeScore) + 1;

inline constexpr int TemporaryLength = 4096;

// The counts of a level and its engine, which determine the lengths of many blocks.
struct Sizes {
    int entities = 0, archetypes = 0, buckets = 0, options = 0, rom = 0;
    int entityMemory = 0, entityData = 0, entitySharedMemory = 0;  // values for each entity
};

// What a callback may do, as bits: write a block, or act outside of the script.
using Permissions = uint64_t;
constexpr Permissions Writes(auto... blocks) { return ((Permissions{1} << static_cast<int>(blocks)) | ... | 0); }
static_assert(BlockCount <= 32);
inline constexpr Permissions Draws = 1ull << 32, Spawns = 1ull << 33, Particles = 1ull << 34, ChangesLife = 1ull << 35,
    PlaysNow = 1ull << 36, PlaysLater = 1ull << 37, Prints = 1ull << 38, Paints = 1ull << 39,
    Records = 1ull << 40,  // values and streams for the replay
    Pauses = 1ull << 41;

struct CallbackInfo {
    std::string_view name;
    Permissions permissions;
    bool hasResult = false;
    bool isOfEngine = false;  // one callback for all archetypes
};

// A block number of the scripts. It stands for a whole block, or for the current entity's part of one.
struct NumberedBlock {
    int id;
    Block block;
    bool isOfEntity;
    bool hostWrites;  // the runtime changes it while the level runs
};
inline constexpr int MaxSlots = 31;

// What scripts see in one kind of run. Instructions name a block by its slot: 0 is the temporary memory, and the others
// follow in the order of their numbers.
class ModeInfo {
public:
    static const ModeInfo& Of(Mode mode);

    Mode Kind() const { return mode_; }
    // The slot of a block number, or -1 if there is no such block, as for fractions, infinities and NaN.
    int MapId(float id) const {
        return id >= 0 && id < static_cast<float>(slotOfId_.size()) && static_cast<float>(static_cast<int>(id)) == id
            ? slotOfId_[static_cast<int>(id)] : -1;
    }
    std::span<const NumberedBlock> Slots() const { return slots_; }
    int DespawnSlot() const { return despawnSlot_; }  // a value other than 0 there asks to despawn the entity
    // Indexed by the runtime's number of a callback. The first entry stands for preparation, the second for preprocessing.
    std::span<const CallbackInfo> Callbacks() const { return callbacks_; }
    bool CanEver(Permissions act) const;  // in any callback
    // The number of values in a block, or in each entity's part of it.
    int Length(Block block, const Sizes& sizes) const;
    static bool IsPerEntity(Block block);

    // For as long as code lasts that is compiled under these permissions: whether reads always return the same (IsFixed),
    // and whether all writes are ignored (IsReadOnly). Callbacks after preprocessing share their code, so the permissions of
    // all of them count as well.
    bool IsFixed(int slot, Permissions permissions) const;
    bool IsReadOnly(int slot, Permissions permissions) const;

private:
    ModeInfo(Mode mode, std::span<const CallbackInfo> callbacks);

    Mode mode_;
    std::span<const CallbackInfo> callbacks_;
    Permissions afterPreprocessing_ = 0;
    std::vector<NumberedBlock> slots_;
    std::array<int8_t, 10001> slotOfId_;
    int despawnSlot_ = -1;
};

}  // namespace Vantrel::Runtimes::Script
