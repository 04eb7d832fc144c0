// A server may send a page with a million sections, whose widgets would exhaust the memory. Code that makes widgets for each
// entry of such a list therefore calls this check for every entry.
#pragma once

namespace Vantrel::UI {

// Throws if too many widgets have been made in this frame.
void CheckWidgetCount();

}  // namespace Vantrel::UI
