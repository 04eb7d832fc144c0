#include "web/NetworkChange.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include <atomic>
#include <chrono>
#include <cmath>
#include <mutex>
#include <set>
#include <string>

#include "base/TimeAsleep.h"

namespace Vantrel::Web {

namespace {

using Clock = std::chrono::steady_clock;

// The addresses at which others can reach this machine.
std::set<std::string> GetAddresses() {
    std::set<std::string> addresses;
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return addresses;
    for (ifaddrs* one = all; one; one = one->ifa_next) {
        if (!one->ifa_addr || (one->ifa_flags & IFF_LOOPBACK)) continue;
        if (one->ifa_addr->sa_family == AF_INET) {
            auto& address = reinterpret_cast<sockaddr_in*>(one->ifa_addr)->sin_addr;
            addresses.emplace(reinterpret_cast<const char*>(&address), sizeof address);
        } else if (one->ifa_addr->sa_family == AF_INET6) {
            auto& address = reinterpret_cast<sockaddr_in6*>(one->ifa_addr)->sin6_addr;
            if (!IN6_IS_ADDR_LINKLOCAL(&address)) addresses.emplace(reinterpret_cast<const char*>(&address), sizeof address);
        }
    }
    freeifaddrs(all);
    return addresses;
}

struct LastSeen {
    std::mutex mutex;
    double asleep = TimeAsleep();
    std::set<std::string> addresses = GetAddresses();
};
std::atomic<Clock::time_point> changedAt;

}  // namespace

void LookForNetworkChange() {
    [[clang::no_destroy]] static LastSeen lastSeen;
    std::lock_guard lock(lastSeen.mutex);
    double asleep = TimeAsleep();
    auto addresses = GetAddresses();
    bool hasSlept = std::abs(asleep - lastSeen.asleep) > 1;
    if (hasSlept || addresses != lastSeen.addresses) ReportNetworkChange();
    lastSeen.asleep = asleep;
    lastSeen.addresses = std::move(addresses);
}

long SecondsSinceNetworkChange() {
    Clock::time_point changed = changedAt;
    if (changed == Clock::time_point()) return 0;
    return std::max(1L, std::chrono::duration_cast<std::chrono::seconds>(Clock::now() - changed).count());
}

void ReportNetworkChange() { changedAt = Clock::now(); }

}  // namespace Vantrel::Web
