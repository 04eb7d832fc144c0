// Keeps the last lines of the log, for the screen that shows them. Every line still goes to the platform's own log.
#pragma once
#include <string_view>
#include <vector>

#include "base/Log.h"
#include "base/String.h"

namespace Vantrel::Logging::LoggingSystem {

// From here on, every line that is logged is also kept.
void Initialize();

// Keeps one line. Any thread may call this.
void Log(std::string_view level, std::string_view message);

// The newest first, a hundred at most.
std::vector<String> Logs();

}  // namespace Vantrel::Logging::LoggingSystem
