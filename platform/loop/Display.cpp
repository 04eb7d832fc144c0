#include "loop/Display.h"

namespace Vantrel::Display {

static Vector2 size{1422, 800};
static Rect insets;  // left, bottom, right and top

float Width() { return size.x; }
float Height() { return size.y; }
Rect SafeArea() {
    return {insets.x, insets.y, size.x - insets.x - insets.width, size.y - insets.y - insets.height};
}

void SetSize(int width, int height) { size = {std::max(width, 1) * 1.0f, std::max(height, 1) * 1.0f}; }
void SetInsets(float left, float bottom, float right, float top) { insets = {left, bottom, right, top}; }

}  // namespace Vantrel::Display
