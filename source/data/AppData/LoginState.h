// The sign-in that is pending in the browser. There is at most one, and it expires after 5 minutes. It is stored, since the
// link that brings the answer may be what starts the program again.
#pragma once
#include "base/String.h"

namespace Vantrel::AppData::LoginState {

void Initialize();

struct Started {
    String state;      // comes back with the answer
    String challenge;  // the verifier's hash, with which the service later checks it
};
// Replaces a sign-in that is still pending.
Started Start();

// Returns the verifier that finishes the sign-in with this state, or null if no such sign-in is pending. In either case
// nothing is pending afterwards.
String TryContinue(const String& state);

}  // namespace Vantrel::AppData::LoginState
