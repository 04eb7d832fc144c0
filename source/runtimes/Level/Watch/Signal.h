// What the user wants next, as the screens over a watched level tell it.
#pragma once

namespace Vantrel::Runtimes::Level::Watch {

enum class Signal { Resume, Restart, Exit };

}  // namespace Vantrel::Runtimes::Level::Watch
