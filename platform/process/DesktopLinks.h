// Links between this program and others on the desktop.
#pragma once
#include <string>

#include "base/Task.h"

namespace Vantrel::DesktopLinks {

// Makes the desktop open links of our own scheme with this program: browsers return from a sign-in by such a link, and
// web pages can link here. Applies to this user and to the program's current place. If the desktop has to be told, that
// can take a while, so call this on a worker. A failure is logged, and the next start tries again.
void Register(const std::string& scheme) noexcept;

// Opens an address in the desktop's program for it. Returns whether there was one, as far as the desktop tells.
Task<bool> Open(std::string address);

}  // namespace Vantrel::DesktopLinks
