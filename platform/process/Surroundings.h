// Settings for the C library and the graphics driver, to be made before the program starts its first thread.
#pragma once

namespace Vantrel {

void PrepareProcess();

}  // namespace Vantrel
