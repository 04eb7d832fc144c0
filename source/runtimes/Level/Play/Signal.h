// What passes between a play and the screens over it.
#pragma once

namespace Vantrel::Runtimes::Level::Play {

// What the player wants next.
enum class Signal { Resume, Restart, PlaylistPrevious, PlaylistNext, Exit };

// Whether there are levels before and after this one, in a playlist.
struct PlaylistPlace {
    bool hasPrevious = false, hasNext = false;
};

}  // namespace Vantrel::Runtimes::Level::Play
