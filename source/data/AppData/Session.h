// The sessions that servers have given the user. They are kept in memory, and valid only for the account that signed in.
#pragma once
#include <functional>
#include <optional>

#include "base/String.h"

namespace Vantrel::AppData::Session {

struct Found {
    bool isExpired;
    String session;
};

// `getToken` returns the token of the signed-in account, or null while nobody is signed in.
void Initialize(std::function<String()> getToken);

// `expiration` comes from the server, in milliseconds since 1970. Does nothing while nobody is signed in.
void Set(const String& address, const String& session, int64_t expiration);
// An expired session is returned once more, marked as expired, and then forgotten.
std::optional<Found> TryGet(const String& address);
void Remove(const String& address);
// Removes the session only if it is still this one: another request may have signed in again.
void Remove(const String& address, const String& session);

}  // namespace Vantrel::AppData::Session
