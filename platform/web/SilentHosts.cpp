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
struct Silences {
    std::unordered_map<std::string, Silence> hosts;
    std::atomic<int> skipped = 0;
};

std::mutex mutex;
[[clang::no_destroy]] std::weak_ptr<Silences> remembered;

}  // namespace

std::shared_ptr<const std::atomic<int>> RememberSilentHosts() {
    std::lock_guard lock(mutex);
    auto silences = remembered.lock();
    if (!silences) remembered = silences = std::make_shared<Silences>();
    return {silences, &silences->skipped};
}

void ForgetSilentHosts() {
    std::lock_guard lock(mutex);
    if (auto silences = remembered.lock()) silences->hosts.clear();
}

void CountSilence(const std::string& host, double seconds, const std::string& error) {
    std::lock_guard lock(mutex);
    auto silences = remembered.lock();
    if (!silences) return;
    Silence& silence = silences->hosts[host];
    silence.seconds += seconds;
    silence.error = error;
}

std::string SkipIfSilent(const std::string& host) {
    std::lock_guard lock(mutex);
    auto silences = remembered.lock();
    if (!silences) return "";
    auto silence = silences->hosts.find(host);
    if (silence == silences->hosts.end() || silence->second.seconds <= MostSeconds) return "";
    ++silences->skipped;
    return silence->second.error;
}

}  // namespace Vantrel::Web
