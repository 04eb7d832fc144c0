#include "Logging/LoggingSystem.h"

#include "Core/Product.h"
#include "base/Format.h"
#include "base/Frame.h"

namespace Vantrel::Logging::LoggingSystem {

namespace {

constexpr size_t MostLines = 100;

struct Ring {
    std::mutex mutex;
    std::deque<String> lines;
};
[[clang::no_destroy]] Ring ring;

}  // namespace

void Initialize() {
    // Installed only once: tests initialize the system again, and each line would be kept twice.
    static bool installed = false;
    if (!std::exchange(installed, true)) {
        static constexpr const char* Levels[] = {"Error", "Assert", "Warning", "Log", "Exception"};
        auto previousSink = std::make_shared<LogSink>();
        *previousSink = SetLogSink([previousSink](LogLevel level, std::string_view text) {
            (*previousSink)(level, text);
            Log(Levels[static_cast<int>(level)], text);
        });
    }
    auto& product = Product::Current();
    Vantrel::Log(LogLevel::Log,
        Format("Logging system initialized: version={0} platform={1}", product.version, product.platform));
}

void Log(std::string_view level, std::string_view message) {
    String line = Format("[{0:F3}:{1}] {2}", Frame::RealTime(), String(level), String(message));
    std::lock_guard lock(ring.mutex);
    ring.lines.push_back(std::move(line));
    while (ring.lines.size() > MostLines) ring.lines.pop_front();
}

std::vector<String> Logs() {
    std::lock_guard lock(ring.mutex);
    return {ring.lines.rbegin(), ring.lines.rend()};
}

}  // namespace Vantrel::Logging::LoggingSystem
