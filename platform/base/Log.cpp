#include "base/Log.h"

#include <cxxabi.h>

#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <typeinfo>

#include "base/Calls.h"
#include "base/Error.h"

namespace Vantrel {

static std::mutex mutex;
static LogSink currentSink = WritePlatformLog;

void WritePlatformLog(LogLevel level, std::string_view text) noexcept {
    static constexpr const char* Names[] = {"Error", "Assert", "Warning", "Log", "Exception"};
    std::fprintf(stderr, "[%s] %.*s\n", Names[static_cast<int>(level)], static_cast<int>(text.size()), text.data());
}

void Log(LogLevel level, std::string_view text) noexcept {
    try {
        LogSink sink;
        {
            std::lock_guard lock(mutex);
            sink = currentSink;
        }
        sink(level, text);
    } catch (...) {
        WritePlatformLog(level, text);
    }
}

// The exception's type without its namespaces: "NullError".
static std::string GetTypeName(const std::exception& exception) {
    std::unique_ptr<char, void (*)(void*)> demangled(
        abi::__cxa_demangle(typeid(exception).name(), nullptr, nullptr, nullptr), std::free);
    std::string name = demangled ? demangled.get() : typeid(exception).name();
    return name.substr(name.rfind(':') + 1);
}

// NullError: Null: text
// at base/String.h:44 < Routing/Router.cpp:131
static std::string Describe(const std::exception& exception) {
    std::string text = GetTypeName(exception) + ": " + exception.what();
    if (auto* error = dynamic_cast<const Error*>(&exception)) {
        if (!error->subject.empty()) text += "\nfor " + error->subject;
        if (auto places = DescribeCalls(error->calls); !places.empty()) text += "\nat " + places;
    }
    return text;
}

// Keeps a failure from being logged twice: where the user is told of it, and again where it is finally caught.
static bool IsNew(const std::exception_ptr& error) {
    [[clang::no_destroy]] static std::exception_ptr last;
    std::lock_guard lock(mutex);
    return std::exchange(last, error) != error;
}

void LogException(std::exception_ptr error) noexcept {
    try {
        std::rethrow_exception(error);
    } catch (const Cancelled&) {
    } catch (const std::exception& exception) {
        if (IsNew(error)) Log(LogLevel::Exception, Describe(exception));
    } catch (...) {
        Log(LogLevel::Exception, "Unknown exception");
    }
}

LogSink SetLogSink(LogSink sink) {
    std::lock_guard lock(mutex);
    return std::exchange(currentSink, std::move(sink));
}

}  // namespace Vantrel
