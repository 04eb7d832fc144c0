// The easing curves: from the progress x, 0 to 1, to the eased progress. Tweens, scripts and particles all use these
// functions, so that they agree to the last bit. No curve clamps x, and back and elastic curves overshoot 0 and 1.
#pragma once

namespace Vantrel::Animation {

using Curve = float (*)(float x);

namespace Easing {
float Linear(float x);
float InSine(float x), OutSine(float x), InOutSine(float x), OutInSine(float x);
float InQuad(float x), OutQuad(float x), InOutQuad(float x), OutInQuad(float x);
float InCubic(float x), OutCubic(float x), InOutCubic(float x), OutInCubic(float x);
float InQuart(float x), OutQuart(float x), InOutQuart(float x), OutInQuart(float x);
float InQuint(float x), OutQuint(float x), InOutQuint(float x), OutInQuint(float x);
float InExpo(float x), OutExpo(float x), InOutExpo(float x), OutInExpo(float x);
float InCirc(float x), OutCirc(float x), InOutCirc(float x), OutInCirc(float x);
float InBack(float x), OutBack(float x), InOutBack(float x), OutInBack(float x);
float InElastic(float x), OutElastic(float x), InOutElastic(float x), OutInElastic(float x);
float None(float x);  // jumps from 0 to 1 at the end
}  // namespace Easing

}  // namespace Vantrel::Animation
