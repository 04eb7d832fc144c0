// The current theme, and its colours as reactive values, which fade to the new colours when the theme changes.
#pragma once
#include "Reactivity/Dep.h"
#include "Theme/Theme.h"

namespace Vantrel::Theme {

namespace ThemeSystem {

constexpr float BackgroundAlpha = 0.3f;  // of the theme's picture behind the menus

// Call this after the settings and the content system have started.
void Initialize();

// The override when there is one, else the theme that the user has chosen.
Dep<ThemePointer> CurrentTheme();
Ref<ThemePointer> OverrideTheme();

}  // namespace ThemeSystem

// A colour that is always that of the current theme, from ThemeSystem::Initialize on.
class ThemeColor : public Dep<Color> {
public:
    explicit ThemeColor(Color (*get)(const Theme&)) : get_(get) { All().push_back(this); }
    static std::vector<ThemeColor*>& All() {
        [[clang::no_destroy]] static std::vector<ThemeColor*> all;
        return all;
    }

    // Called by the theme system.
    Color In(const Theme& theme) const { return get_(theme); }
    void Begin(Color color) { static_cast<Dep<Color>&>(*this) = value_ = Ref(color); }
    void Change(Color color) { value_.Set(color); }

private:
    Color (*get_)(const Theme&);
    Ref<Color> value_;
};

namespace Main {
inline ThemeColor Surface{[](auto& theme) { return theme.main.surface; }};
inline ThemeColor Background{[](auto& theme) { return theme.main.background; }};
inline ThemeColor BackgroundAltFirst{[](auto& theme) { return theme.main.backgroundAltFirst; }};
inline ThemeColor BackgroundAltSecond{[](auto& theme) { return theme.main.backgroundAltSecond; }};
inline ThemeColor Success{[](auto& theme) { return theme.main.success; }};
inline ThemeColor Warning{[](auto& theme) { return theme.main.warning; }};
inline ThemeColor OverlaySurface{[](auto& theme) { return theme.main.surface.MultiplyAlpha(0.75f); }};
inline ThemeColor TransparentSurface{[](auto& theme) { return theme.main.surface.MultiplyAlpha(0); }};
inline ThemeColor BlockBackground{[](auto& theme) { return theme.main.background.MultiplyAlpha(0.75f); }};
}

namespace Text {
inline ThemeColor Normal{[](auto& theme) { return theme.text.normal; }};
inline ThemeColor Disabled{[](auto& theme) { return theme.text.disabled; }};
inline ThemeColor Soften{[](auto& theme) { return theme.text.normal.MultiplyAlpha(0.75f); }};
}

namespace Button {
inline ThemeColor Normal{[](auto& theme) { return theme.button.normal; }};
inline ThemeColor Highlighted{[](auto& theme) { return theme.button.highlighted; }};
inline ThemeColor Pressed{[](auto& theme) { return theme.button.pressed; }};
inline ThemeColor Disabled{[](auto& theme) { return theme.button.disabled; }};
inline ThemeColor Transparent{[](auto& theme) { return theme.button.normal.MultiplyAlpha(0); }};
}

}  // namespace Vantrel::Theme
