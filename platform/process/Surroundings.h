// What the C library and the graphics driver are told before the program starts its first thread.
#pragma once

namespace Vantrel {

void PrepareProcess();

}  // namespace Vantrel
