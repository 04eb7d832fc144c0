#include "Assets/Screen.h"

#include "loop/Display.h"
#include "loop/FrameLoop.h"

namespace Vantrel::Screen {

float Width() { return Display::Width(); }
float Height() { return Display::Height(); }
Rect SafeArea() { return Display::SafeArea(); }

std::vector<float> RefreshRates() {
    auto rates = Display::RefreshRates();
    std::ranges::sort(rates, std::greater());
    return rates;
}

void SetFps(float fps) { Loop::SetTargetRate(static_cast<int>(std::ceil(fps))); }

void NeverSleep(bool neverSleep) {
    static int requests = 0;
    requests += neverSleep ? 1 : -1;
    Display::KeepAwake(requests > 0);
}

void AutoRotation(bool autoRotation) { Display::AllowRotation(autoRotation); }

}  // namespace Vantrel::Screen
