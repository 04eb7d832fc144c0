#include "web/SilentHosts.h"

#include <mutex>
#include <unordered_map>

namespace Vantrel::Web {

namespace {

constexpr double MostSeconds = 1;

struct Silence {
    double seconds = 0;
    std::string error;
};
using Silences = std::unordered_map<std::string, Silence>;

std::mutex mutex;
[[clang::no_destroy]] std::weak_ptr<Silences> known;

}  // namespace

std::shared_ptr<void> RememberSilentHosts() {
    std::lock_guard lock(mutex);
    auto silences = known.lock();
    if (!silences) known = silences = std::make_shared<Silences>();
    return silences;
}

void CountSilence(const std::string& host, double seconds, const std::string& error) {
    std::lock_guard lock(mutex);
    auto silences = known.lock();
    if (!silences) return;
    Silence& silence = (*silences)[host];
    silence.seconds += seconds;
    silence.error = error;
}

std::string FindSilence(const std::string& host) {
    std::lock_guard lock(mutex);
    auto silences = known.lock();
    if (!silences) return "";
    auto silence = silences->find(host);
    return silence != silences->end() && silence->second.seconds > MostSeconds ? silence->second.error : "";
}

}  // namespace Vantrel::Web
