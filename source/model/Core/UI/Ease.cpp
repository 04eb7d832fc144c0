#include "Core/UI/Ease.h"

#include <iterator>

#include "base/Error.h"
#include "base/Format.h"

namespace Vantrel::Core::UI::EaseUtils {
namespace {

using namespace Animation::Easing;
constexpr Animation::Curve Curves[] = {EASES};

Animation::Curve FindCurve(Ease value, const char* error) {
    auto number = static_cast<int>(value);
    if (number < 0 || number >= std::ssize(Curves)) throw Error(Format(error, number).ToStd());
    return Curves[number];
}

}  // namespace

Animation::Curve ToFunc(Ease value) { return FindCurve(value, "Invalid Ease: value={0}"); }
float ExecuteFunc(Ease ease, float x) { return FindCurve(ease, "Invalid Ease: ease={0}")(x); }

}  // namespace Vantrel::Core::UI::EaseUtils
