#include "base/Log.h"

#include <cstdio>
#include <mutex>

#include "base/Error.h"

namespace Vantrel {

static std::mutex mutex;
static LogSink installed = WritePlatformLog;

void WritePlatformLog(LogLevel level, std::string_view text) noexcept {
    static constexpr const char* Names[] = {"Error", "Assert", "Warning", "Log", "Exception"};
    std::fprintf(stderr, "[%s] %.*s\n", Names[static_cast<int>(level)], static_cast<int>(text.size()), text.data());
}

void Log(LogLevel level, std::string_view text) noexcept {
    try {
        LogSink sink;
        {
            std::lock_guard lock(mutex);
            sink = installed;
        }
        sink(level, text);
    } catch (...) {
        WritePlatformLog(level, text);
    }
}

void LogException(std::exception_ptr error) noexcept {
    try {
        std::rethrow_exception(error);
    } catch (const Cancelled&) {
    } catch (const std::exception& exception) {
        Log(LogLevel::Exception, exception.what());
    } catch (...) {
        Log(LogLevel::Exception, "Unknown exception");
    }
}

LogSink SetLogSink(LogSink sink) {
    std::lock_guard lock(mutex);
    return std::exchange(installed, std::move(sink));
}

}  // namespace Vantrel
