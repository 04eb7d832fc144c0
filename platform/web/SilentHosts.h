// Remembers hosts that did not answer. Long work that fetches many things, some of them from a host that is down, then
// does not wait for each of those:
//
//     auto skipped = Web::RememberSilentHosts();
//     for (auto& item : items) co_await Fetch(item);
#pragma once
#include <atomic>
#include <memory>
#include <string>

namespace Vantrel::Web {

// While the returned object lives, requests to a host that has wasted more than a second in all fail at once, with its last
// error. A broken connection wastes next to nothing, and may work the next time. The value counts the skipped requests.
[[nodiscard]] std::shared_ptr<const std::atomic<int>> RememberSilentHosts();
// Call this when the user wants another attempt, which would otherwise fail at once.
void ForgetSilentHosts();

// ---- For the network threads ----

void CountSilence(const std::string& host, double seconds, const std::string& error);
// Call this before sending to a host: returns the host's last error if the request is to be skipped, else an empty text.
std::string SkipIfSilent(const std::string& host);

}  // namespace Vantrel::Web
