// How much the program takes from servers, rooms, packages and engines, which may be anybody's. Each limit lies far above
// what real games and servers use, and whatever goes beyond one is refused with an error that names it:
//
//     Limits::PictureWork.Check(pixels * scans);
#pragma once
#include <cstdint>
#include <string>

#include "base/Error.h"

namespace Vantrel {

struct Limit {
    int64_t most;
    const char* of;  // what is counted, as errors name it; texts/Web.txt has the same words for players

    bool Allows(int64_t count) const { return count <= most; }
    void Check(int64_t count) const;           // raises an Excess
    std::string Refusal(int64_t count) const;  // its message
};

struct Excess final : Error {
    Excess(const Limit& its, int64_t count) : Error(its.Refusal(count)), limit(its) {}
    Limit limit;
};

namespace Limits {

// ---- Documents and files ----

inline constexpr Limit DocumentBytes{64 << 20, "bytes in a document"};  // also of whatever stands for one, such as a room's texts
inline constexpr Limit FileBytes{1 << 30, "bytes in a file"};
inline constexpr Limit HeaderBytes{1 << 20, "bytes in an answer's headers"};
inline constexpr Limit EntryBytes{1 << 30, "bytes in an archive's entry"};  // a few megabytes can become many gigabytes

// ---- What is saved, and what is sent ----

inline constexpr Limit RememberedBytes{16 << 10, "bytes in an address and its marks"};  // beyond it the file is asked for anew
inline constexpr Limit PackageGrowth{16, "times a package's own size in its files"};
inline constexpr Limit ItemNameBytes{10'000, "bytes in an item's name"};  // a package's entry must be able to bear it
inline constexpr Limit TitleLetters{16 << 10, "letters in a title"};      // in all languages; longer ones are shortened
inline constexpr Limit DescriptionLetters{256 << 10, "letters in a description"};
inline constexpr Limit WantedFiles{5000, "files wanted at once"};

// ---- Screens ----

// A page of a hundred sections has a thousand while it is built, and then several times as many.
inline constexpr Limit Widgets{100'000, "widgets made in a frame"};

// ---- Pictures ----

inline constexpr Limit PictureBytes{256 << 20, "bytes in a picture"};
inline constexpr Limit PicturePixels{64 << 20, "pixels in a picture"};
inline constexpr Limit PhotoPixels{128 << 20, "pixels in a photo"};  // of the user's own
// Each scan goes through the whole picture, however little it changes. The usual programs write ten, and 100 at most.
inline constexpr Limit PictureWork{int64_t(2) << 30, "pixels in all scans of a picture"};

// ---- Sounds ----

// A sound for each note makes an hour. It lies in memory, with 600 MB, and as a file may be a little longer.
inline constexpr Limit EffectSeconds{3600, "seconds in SFX audio"};
inline constexpr Limit EffectBytes{1 << 30, "bytes in SFX audio"};
inline constexpr Limit ClipSeconds{300, "seconds in a sound"};
inline constexpr Limit Sounds{50'000, "sounds that a run has waiting or going on"};
inline constexpr Limit MusicSeconds{3600, "seconds of music"};  // what comes later is not heard

// ---- Engines and runs ----

inline constexpr Limit EngineImports{100'000, "imports of one kind in an engine"};
inline constexpr Limit EngineBuckets{200, "buckets in an engine"};  // each has a graph in the results
inline constexpr Limit EngineExports{128 << 20, "bytes in what an engine exports"};  // more could not be read again
inline constexpr Limit BlockValues{64 << 20, "values in the memory of an engine's scripts"};
inline constexpr Limit CodeBytes{64 << 20, "bytes in compiled scripts"};
inline constexpr Limit JudgedInputs{1'000'000, "inputs and changes of life in a level"};
inline constexpr Limit LiveEntities{1'000'000, "entities that scripts have spawned"};  // replays have those of the whole level
inline constexpr Limit LiveParticles{200'000, "particles at once"};
inline constexpr Limit EffectParticles{50'000, "particles in an engine's effects"};
inline constexpr Limit ScriptBytes{256 << 20, "bytes that scripts want in a frame"};
inline constexpr Limit PaintedScreens{300, "screens painted in a frame"};
inline constexpr Limit IconScreens{100, "screens painted by a result's icons"};  // which are drawn in each frame; more is left out
// By which the whole program grows while a run is loaded, or from then on. Full levels take a few hundred megabytes.
inline constexpr Limit RunBytes{int64_t(3) << 30, "bytes of memory in a run"};

}  // namespace Limits
}  // namespace Vantrel
