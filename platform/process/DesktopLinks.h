// Links between this program and others on the desktop.
#pragma once
#include <string>

#include "base/Task.h"

namespace Vantrel::DesktopLinks {

// Makes the desktop open links of our own scheme with this program. So the browser comes back from a sign-in, and links on
// web pages lead here. This is for this user, and for the program where it lies now. The desktop is asked only when that has
// changed, which can take a while: so on a worker. What fails is logged, and tried again at the next start.
void Register(const std::string& scheme) noexcept;

// Shows an address in the program that the desktop has for it. Gives whether there was one, as far as the desktop tells.
Task<bool> Open(std::string address);

}  // namespace Vantrel::DesktopLinks
