#include "Core/UI/Animation.h"

#include <algorithm>

#include "Json/RecordTable.h"

namespace Vantrel::Core::UI {

RECORDS(Tween, Visibility, Animation)

std::function<float(float)> Tween::Func() const {
    if (duration == 0) return [to = to](float) { return to; };
    return [tween = *this, curve = EaseUtils::ToFunc(ease)](float time) {
        float eased = curve(std::clamp(time / tween.duration, 0.0f, 1.0f));
        return tween.from + (tween.to - tween.from) * eased;
    };
}

}  // namespace Vantrel::Core::UI
