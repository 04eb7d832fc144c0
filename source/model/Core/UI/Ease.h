// The easing curves by number and name, as documents and settings choose them. Timing/Easing.h computes them.
#pragma once
#include "Json/Enumeration.h"
#include "Timing/Easing.h"

namespace Vantrel::Core::UI {

// Documents may hold the number, so keep the order. Each ease has the curve of the same name.
#define EASES                                          \
    Linear,                                            \
    InSine, OutSine, InOutSine, OutInSine,             \
    InQuad, OutQuad, InOutQuad, OutInQuad,             \
    InCubic, OutCubic, InOutCubic, OutInCubic,         \
    InQuart, OutQuart, InOutQuart, OutInQuart,         \
    InQuint, OutQuint, InOutQuint, OutInQuint,         \
    InExpo, OutExpo, InOutExpo, OutInExpo,             \
    InCirc, OutCirc, InOutCirc, OutInCirc,             \
    InBack, OutBack, InOutBack, OutInBack,             \
    InElastic, OutElastic, InOutElastic, OutInElastic, \
    None
ENUMERATION_WITH_TEXTS(Ease, "Common.UI.Ease", EASES);

namespace EaseUtils {
// Both fail for a number that is no ease.
Animation::Curve ToFunc(Ease value);
float ExecuteFunc(Ease ease, float x);
}  // namespace EaseUtils

}  // namespace Vantrel::Core::UI
