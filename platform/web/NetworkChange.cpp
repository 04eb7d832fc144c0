#include "web/NetworkChange.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include <atomic>
#include <cmath>
#include <ctime>
#include <mutex>
#include <set>
#include <string>

namespace Vantrel::Web {

namespace {

double Seconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}
double SecondsAsleep() { return Seconds(CLOCK_BOOTTIME) - Seconds(CLOCK_MONOTONIC); }

// Those by which others know this machine.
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

struct Known {
    std::mutex mutex;
    double asleep = SecondsAsleep();
    std::set<std::string> addresses = GetAddresses();
};
std::atomic<double> changedAt = 0;

}  // namespace

void LookForNetworkChange() {
    [[clang::no_destroy]] static Known known;
    std::lock_guard lock(known.mutex);
    double asleep = SecondsAsleep();
    auto addresses = GetAddresses();
    bool hasSlept = std::abs(asleep - known.asleep) > 1;
    if (hasSlept || addresses != known.addresses) ReportNetworkChange();
    known.asleep = asleep;
    known.addresses = std::move(addresses);
}

long SecondsSinceNetworkChange() {
    double changed = changedAt;
    return changed == 0 ? 0 : std::max(1L, static_cast<long>(Seconds(CLOCK_MONOTONIC) - changed));
}

void ReportNetworkChange() { changedAt = Seconds(CLOCK_MONOTONIC); }

}  // namespace Vantrel::Web
