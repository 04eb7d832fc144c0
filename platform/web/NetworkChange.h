// Notices that the machine has slept, or is on another network. Connections that were kept lead nowhere then, and whoever sends
// something on one waits in vain for a while.
#pragma once

namespace Vantrel::Web {

// To be called every second or so.
void LookForNetworkChange();
// 0 while there was none.
long SecondsSinceNetworkChange();
void ReportNetworkChange();  // for tests; the others look for themselves

}  // namespace Vantrel::Web
