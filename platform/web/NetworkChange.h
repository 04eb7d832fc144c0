// Notices that the machine has slept, or is on another network. Connections from before are dead then, and a request on
// one of them would wait in vain for a while.
#pragma once

namespace Vantrel::Web {

// Call this every second or so.
void LookForNetworkChange();
// 0 if there was none.
long SecondsSinceNetworkChange();
void ReportNetworkChange();  // for tests; normally, LookForNetworkChange calls it

}  // namespace Vantrel::Web
