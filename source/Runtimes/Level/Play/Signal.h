#pragma once

namespace Vantrel::Runtimes::Level::Play {

// What the player wants next, as the screens over a play say it.
enum class Signal { Resume, Restart, PlaylistPrevious, PlaylistNext, Exit };

}  // namespace Vantrel::Runtimes::Level::Play
