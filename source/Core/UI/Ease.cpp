/*
 * Looks up the curve for an ease in one table whose index is the enum's number. Both functions go
 * through the same search, which throws an error with the number in it when that lies outside the
 * table.
 */
#include "Core/UI/Ease.h"

#include <iterator>

#include "base/Error.h"
#include "base/Format.h"

namespace Vantrel::Core::UI::EaseUtils {
namespace {

using namespace Animation::Easing;
// The order has to follow the enumerators of Ease; the assertion below catches a wrong length but
// not two swapped entries.
constexpr Animation::Curve Curves[] = {
    Linear,
    InSine, OutSine, InOutSine, OutInSine,
    InQuad, OutQuad, InOutQuad, OutInQuad,
    InCubic, OutCubic, InOutCubic, OutInCubic,
    InQuart, OutQuart, InOutQuart, OutInQuart,
    InQuint, OutQuint, InOutQuint, OutInQuint,
    InExpo, OutExpo, InOutExpo, OutInExpo,
    InCirc, OutCirc, InOutCirc, OutInCirc,
    InBack, OutBack, InOutBack, OutInBack,
    InElastic, OutElastic, InOutElastic, OutInElastic,
    None,
};
static_assert(std::size(Curves) == static_cast<size_t>(Ease::None) + 1);

Animation::Curve Find(Ease value, const char* error) {
    auto number = static_cast<int>(value);
    if (number < 0 || number >= std::ssize(Curves)) throw Error(Format(error, number).ToStd());
    return Curves[number];
}

}  // namespace

Animation::Curve ToFunc(Ease value) { return Find(value, "Invalid Ease: value={0}"); }
float ExecuteFunc(Ease ease, float x) { return Find(ease, "Invalid Ease: ease={0}")(x); }

}  // namespace Vantrel::Core::UI::EaseUtils
