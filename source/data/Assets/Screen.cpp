#include "Assets/Screen.h"

#include "base/Log.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"

namespace Vantrel::Screen {

static constexpr float UsualRefreshRate = 120;

// A display that does not answer never stops the program. To find out which calls led here would hold up the first picture.
template <class Ask, class T> static T AskOr(Ask ask, T otherwise) {
    try {
        return ask();
    } catch (const std::exception& error) {
        Log(LogLevel::Warning, error.what());
        return otherwise;
    }
}

float Width() { return Display::Width(); }
float Height() { return Display::Height(); }
Rect SafeArea() { return Display::SafeArea(); }

std::vector<float> RefreshRates() {
    auto rates = AskOr(Display::RefreshRates, std::vector<float>());
    std::ranges::sort(rates, std::greater());
    return rates;
}

void SetFps(float fps) {
    Loop::SetTargetRate(fps == 0 ? static_cast<int>(AskOr(Display::RefreshRate, UsualRefreshRate)) : static_cast<int>(std::ceil(fps)));
}

void NeverSleep(bool neverSleep) {
    static int requests = 0;
    requests += neverSleep ? 1 : -1;
    Display::KeepAwake(requests > 0);
}

void AutoRotation(bool autoRotation) { Display::AllowRotation(autoRotation); }

}  // namespace Vantrel::Screen
