#include "AppData/Session.h"

#include <unordered_map>

#include "base/WallClock.h"

namespace Vantrel::AppData::Session {

namespace {
struct SessionEntry {
    String token;  // of the account that signed in
    String session;
    int64_t expiration;  // kept as sent: to say "never", some servers send a number beyond any date
};
[[clang::no_destroy]] std::unordered_map<String, SessionEntry> entries;
[[clang::no_destroy]] std::function<String()> getAccountToken;
}  // namespace

void Initialize(std::function<String()> getToken) {
    entries.clear();
    getAccountToken = std::move(getToken);
}

void Set(const String& address, const String& session, int64_t expiration) {
    String token = getAccountToken();
    if (!token.IsNull()) entries[address] = {token, session, expiration};
}

std::optional<Found> TryGet(const String& address) {
    auto entry = entries.find(address);
    if (entry == entries.end()) return std::nullopt;
    auto [token, session, expiration] = entry->second;
    bool isOurs = token == getAccountToken(), isExpired = WallClock::UnixMilliseconds() >= expiration;
    if (!isOurs || isExpired) entries.erase(entry);
    return isOurs ? std::optional(Found{isExpired, session}) : std::nullopt;
}

void Remove(const String& address) { entries.erase(address); }
void Remove(const String& address, const String& session) {
    auto entry = entries.find(address);
    if (entry != entries.end() && entry->second.session == session) entries.erase(entry);
}

}  // namespace Vantrel::AppData::Session
