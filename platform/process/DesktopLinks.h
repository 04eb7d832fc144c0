// Makes the desktop open links of our own scheme with this program. So the browser comes back from a sign-in, and links on
// web pages lead here.
#pragma once
#include <string>

namespace Vantrel::DesktopLinks {

// For this user, and for the program where it lies now. The desktop is asked only when that has changed, which can take a
// while: so on a worker. What fails is logged, and tried again at the next start.
void Register(const std::string& scheme) noexcept;

}  // namespace Vantrel::DesktopLinks
