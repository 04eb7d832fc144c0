#include "Running/RuntimeUtils.h"

#include "loop/Display.h"

namespace Vantrel::Runtimes {

Rect RuntimeUtils::GetPlayArea() {
    Rect area = Display::SafeArea();
    const auto& ignoresNotch = Settings::Graphics::IgnoreNotch.Get();
    if (ignoresNotch[0]) area.x = 0, area.width = Display::Width();
    if (ignoresNotch[1]) area.y = 0, area.height = Display::Height();
    return area;
}

UI::WidgetTransform RuntimeUtils::GetUITransform(const Rect& playArea) {
    Rect safe = Display::SafeArea();
    Vector2 min = playArea.Min() - safe.Min(), max = playArea.Max() - safe.Max();
    return {{min.x / safe.width, min.y / safe.height}, {1 + max.x / safe.width, 1 + max.y / safe.height}};
}

Settings::RenderMode RuntimeUtils::GetRenderMode(Core::EngineDataSkinRenderMode wanted) {
    if (wanted == Core::EngineDataSkinRenderMode::Standard) return Settings::RenderMode::Standard;
    if (wanted == Core::EngineDataSkinRenderMode::Lightweight) return Settings::RenderMode::Lightweight;
    return Settings::Graphics::RenderMode.Value();
}

}  // namespace Vantrel::Runtimes
