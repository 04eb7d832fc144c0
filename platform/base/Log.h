// The log of the platform layer and of detached tasks. Lines go to the standard error stream, and from start-up on also
// to the logging system, which installs a sink of its own. Any thread may log.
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

// Returns the previous sink, so that the new one can pass lines on to it.
LogSink SetLogSink(LogSink sink);

// The platform's own log: one line on the standard error stream.
void WritePlatformLog(LogLevel level, std::string_view text) noexcept;

}  // namespace Vantrel
