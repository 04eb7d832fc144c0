// Hosts that have kept the program waiting in vain. Long work that asks for many things, any of which may lie on a host that is
// down, need not wait for each of them:
//
//     auto unsent = Web::RememberSilentHosts();
//     for (auto& item : items) co_await Fetch(item);
#pragma once
#include <atomic>
#include <memory>
#include <string>

namespace Vantrel::Web {

// While what this gives lives, whatever goes to a host that has cost a second altogether fails at once, as it did before. A
// connection that breaks costs next to nothing, and may work the next time. This counts what has failed so.
[[nodiscard]] std::shared_ptr<const std::atomic<int>> RememberSilentHosts();

// ---- For the network threads ----

void CountSilence(const std::string& host, double seconds, const std::string& error);
// What is wrong with a host that nobody waits for, when something is about to go there; empty for others.
std::string MeetSilence(const std::string& host);

}  // namespace Vantrel::Web
