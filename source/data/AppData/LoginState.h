// The sign-in that the user has begun in the browser and that has not come back yet. There is at most one, for 5 minutes,
// and it outlives the program: the link with the answer may be what starts it again.
#pragma once
#include "base/String.h"

namespace Vantrel::AppData::LoginState {

void Initialize();

struct Started {
    String state;      // comes back with the answer
    String challenge;  // what the service later holds the verifier against
};
// An earlier one is given up.
Started Start();

// Gives the verifier that finishes the sign-in with this state, null when no such one is pending. Whatever is pending is
// used up by this.
String TryContinue(const String& state);

}  // namespace Vantrel::AppData::LoginState
