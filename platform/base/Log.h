// Where the platform layer and detached tasks report to. The logging system installs its own sink at start-up; until
// then, and for its own use, lines go to the standard error stream. Any thread may log.
#pragma once
#include <exception>
#include <functional>
#include <string_view>

namespace Vantrel {

enum class LogLevel { Error, Assert, Warning, Log, Exception };

using LogSink = std::function<void(LogLevel, std::string_view)>;

void Log(LogLevel level, std::string_view text) noexcept;

// Never throws; a cancellation is not logged.
void LogException(std::exception_ptr error) noexcept;

// Gives back the sink that was installed before, so that a new one can pass lines on to it.
LogSink SetLogSink(LogSink sink);

// The platform's own log: one line on the standard error stream.
void WritePlatformLog(LogLevel level, std::string_view text) noexcept;

}  // namespace Vantrel
