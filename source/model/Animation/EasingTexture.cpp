#include "Animation/EasingTexture.h"

#include <algorithm>
#include <cmath>

#include "Core/UI/Ease.h"

namespace Vantrel::Animation::Easing {

const Handle<Draw::Texture>& Texture() {
    [[clang::no_destroy]] static Handle<Draw::Texture> texture;
    if (texture && texture->Exists()) return texture;

    constexpr int Width = 2048;
    const auto& eases = Core::UI::EaseUtils::Values();
    texture = New<Draw::Texture>(Width, eases.Size(), Draw::PixelFormat::Coverage, Draw::Filter::Nearest);
    uint8_t* pixel = texture->Pixels().data();
    for (auto ease : eases) {
        Curve curve = Core::UI::EaseUtils::ToFunc(ease);
        for (int column = 0; column < Width; ++column) {
            float value = curve(static_cast<float>(column) / (Width - 1));
            *pixel++ = static_cast<uint8_t>(std::lrint(std::clamp(value, 0.0f, 1.0f) * 255));
        }
    }
    texture->Apply();
    return texture;
}

}  // namespace Vantrel::Animation::Easing
