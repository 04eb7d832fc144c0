// What servers have given the user when signing in to them. Never stored, and of no use to the next account.
#pragma once
#include <functional>
#include <optional>

#include "base/String.h"

namespace Vantrel::AppData::Session {

struct Found {
    bool isExpired;
    String session;
};

// `getToken` gives the token of the signed-in account, null while nobody is.
void Initialize(std::function<String()> getToken);

// `expiration` is the server's, in milliseconds since 1970. Ignored while nobody is signed in.
void Set(const String& address, const String& session, int64_t expiration);
// One that has expired is found once more, and then forgotten.
std::optional<Found> TryGet(const String& address);
void Remove(const String& address);
// Only when it is still this one: another request may have signed in anew.
void Remove(const String& address, const String& session);

}  // namespace Vantrel::AppData::Session
