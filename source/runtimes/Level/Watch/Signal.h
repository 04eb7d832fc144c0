// What the user wants after the result of a watched level.
#pragma once

namespace Vantrel::Runtimes::Level::Watch {

enum class Signal { Restart, Exit };

}  // namespace Vantrel::Runtimes::Level::Watch
