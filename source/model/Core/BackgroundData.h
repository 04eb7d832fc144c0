// How the picture behind the play area is placed, and what lies over it.
#pragma once
#include "Json/Enumeration.h"
#include "Json/Record.h"

namespace Vantrel::Core {

ENUMERATION(BackgroundFit, Width, Height, Contain, Cover);

struct BackgroundData {
    RECORD(BackgroundData,
        (float, aspectRatio, Optional),  // 0 for the picture's own
        (BackgroundFit, fit, Needed),
        (String, color, Needed),  // around the picture
        (float, scaleX, Optional, 1),
        (float, scaleY, Optional, 1))

    // The picture's height as a fraction of the area's, before it is scaled; its width follows from its ratio. Ratios are
    // width / height. Fails for an unknown fit.
    float GetHeight(float pictureRatio, float areaRatio) const;
};

// What the player can change.
struct BackgroundConfiguration {
    RECORD(BackgroundConfiguration,
        (String, scope, Optional),  // backgrounds that name the same one share the player's choice
        (float, blur, Needed),      // 0 to 1
        (String, mask, Needed))     // a colour over the picture
};

}  // namespace Vantrel::Core
