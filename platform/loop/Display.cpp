#include "loop/Display.h"

namespace Vantrel::Display {

static Vector2 size{1422, 800}, windowSize = size;
static bool isSizeHeld = false;
static Rect insets;  // left, bottom, right and top
static float refreshRate = 0;
[[clang::no_destroy]] static std::vector<float> refreshRates;
static bool isKeptAwake = false, isRotationAllowed = true;

float Width() { return size.x; }
float Height() { return size.y; }
Rect SafeArea() {
    return {insets.x, insets.y, size.x - insets.x - insets.width, size.y - insets.y - insets.height};
}

float RefreshRate() { return refreshRate > 0 ? refreshRate : 120; }
const std::vector<float>& RefreshRates() { return refreshRates; }

void KeepAwake(bool keepAwake) { isKeptAwake = keepAwake; }
bool IsKeptAwake() { return isKeptAwake; }
void AllowRotation(bool allow) { isRotationAllowed = allow; }
bool IsRotationAllowed() { return isRotationAllowed; }

void HoldSize(bool hold) {
    isSizeHeld = hold;
    if (!hold) size = windowSize;
}
Rect PlaceInWindow() {
    Vector2 shown = size * std::min(windowSize.x / size.x, windowSize.y / size.y), rest = windowSize - shown;
    return {rest.x / 2, rest.y / 2, shown.x, shown.y};
}

Vector2 WindowSize() { return windowSize; }
void SetSize(int width, int height) {
    windowSize = {std::max(width, 1) * 1.0f, std::max(height, 1) * 1.0f};
    if (!isSizeHeld) size = windowSize;
}
void SetInsets(float left, float bottom, float right, float top) { insets = {left, bottom, right, top}; }
void SetRefreshRates(float current, std::vector<float> supported) {
    refreshRate = current;
    refreshRates = std::move(supported);
}

}  // namespace Vantrel::Display
