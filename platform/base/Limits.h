// How much the program takes from servers, rooms, packages and engines, none of which can be trusted. Each limit lies
// far above what real games and servers use. Whatever exceeds one is refused with an error that names it:
//
//     Limits::PictureWork.Check(pixels * scans);
#pragma once
#include <cstdint>
#include <string>

#include "base/Error.h"

namespace Vantrel {

struct Limit {
    int64_t most;
    const char* of;  // what is counted, as error messages name it; texts/Web.txt has the same words for players

    bool Allows(int64_t count) const { return count <= most; }
    void Check(int64_t count) const;           // throws an Excess
    std::string Refusal(int64_t count) const;  // the message of that Excess
};

struct Excess final : Error {
    Excess(const Limit& exceeded, int64_t count) : Error(exceeded.Refusal(count)), limit(exceeded) {}
    Limit limit;
};

namespace Limits {

// ---- Documents and files ----

inline constexpr Limit DocumentBytes{64 << 20, "bytes in a document"};  // also in the texts that a room's server sends
// In an answer that came compressed: 65 kB could become the largest document, and hold up the frame. A long page has 0.5 MB.
inline constexpr Limit UnpackedBytes{4 << 20, "bytes in a document"};
inline constexpr Limit FileBytes{1 << 30, "bytes in a file"};
inline constexpr Limit HeaderBytes{1 << 20, "bytes in an answer's headers"};
inline constexpr Limit EntryBytes{1 << 30, "bytes in an archive's entry"};  // unpacked; a few MB can become many GB

// ---- What is saved, and what is sent ----

inline constexpr Limit RememberedBytes{16 << 10, "bytes in an address and its marks"};  // beyond it, files are fetched again
inline constexpr Limit PackageGrowth{16, "times a package's own size in its files"};
inline constexpr Limit ItemNameBytes{10'000, "bytes in an item's name"};  // it must fit into the name of a package's entry
inline constexpr Limit TitleLetters{16 << 10, "letters in a title"};      // all languages together; longer ones are cut
inline constexpr Limit DescriptionLetters{256 << 10, "letters in a description"};
inline constexpr Limit WantedFiles{5000, "files wanted at once"};

// ---- Screens ----

// A page of a hundred sections has a thousand widgets while it is built, and several thousand afterwards.
inline constexpr Limit Widgets{100'000, "widgets made in a frame"};

// ---- Pictures ----

inline constexpr Limit PictureBytes{256 << 20, "bytes in a picture"};
inline constexpr Limit PicturePixels{64 << 20, "pixels in a picture"};
inline constexpr Limit PhotoPixels{128 << 20, "pixels in a photo"};  // for photos that the user picks
// Each scan costs a pass over the whole picture, however little it changes. Common programs write ten scans, 100 at most.
inline constexpr Limit PictureWork{int64_t(2) << 30, "pixels in all scans of a picture"};

// ---- Sounds ----

// A different sound for each note adds up to an hour. That takes 600 MB in memory, and may take a little more as files.
inline constexpr Limit EffectSeconds{3600, "seconds in SFX audio"};
inline constexpr Limit EffectBytes{1 << 30, "bytes in SFX audio"};
inline constexpr Limit ClipSeconds{300, "seconds in a sound"};
inline constexpr Limit Sounds{50'000, "sounds that a run has waiting or going on"};
inline constexpr Limit MusicSeconds{3600, "seconds of music"};  // the rest is cut off
// In the program that reads them: a file of 12 kB could take all there is. A hundred honest clips take 0.2 GB.
inline constexpr Limit DecoderBytes{int64_t(2) << 30, "bytes of memory to read sounds"};

// ---- Engines and runs ----

inline constexpr Limit EngineImports{100'000, "imports of one kind in an engine"};
inline constexpr Limit EngineBuckets{200, "buckets in an engine"};  // each has a graph in the results
inline constexpr Limit EngineExports{128 << 20, "bytes in what an engine exports"};  // a larger replay could not be read
inline constexpr Limit BlockValues{64 << 20, "values in the memory of an engine's scripts"};
inline constexpr Limit CodeBytes{64 << 20, "bytes in compiled scripts"};
inline constexpr Limit JudgedInputs{1'000'000, "inputs and changes of life in a level"};
inline constexpr Limit LiveEntities{1'000'000, "entities that scripts have spawned"};  // at once; in replays, altogether
inline constexpr Limit LiveParticles{200'000, "particles at once"};
inline constexpr Limit EffectParticles{50'000, "particles in an engine's effects"};
inline constexpr Limit ScriptBytes{256 << 20, "bytes that scripts want in a frame"};
inline constexpr Limit PaintedScreens{300, "screens painted in a frame"};
inline constexpr Limit IconScreens{100, "screens painted by a result's icons"};  // drawn in every frame; more is left out
// How much the whole program may grow while a run loads, and again while it plays. Full levels take a few hundred megabytes.
inline constexpr Limit RunBytes{int64_t(3) << 30, "bytes of memory in a run"};

}  // namespace Limits
}  // namespace Vantrel
