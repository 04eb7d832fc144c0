#include "Theme/ThemeSystem.h"

#include "Animation/AnimationSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "Theme/ContentSystem.h"

namespace Vantrel::Theme::ThemeSystem {

[[clang::no_destroy]] static Dep<ThemePointer> currentTheme;
[[clang::no_destroy]] static Ref<ThemePointer> overrideTheme;

Dep<ThemePointer> CurrentTheme() { return currentTheme; }
Ref<ThemePointer> OverrideTheme() { return overrideTheme; }

static ThemePointer Choose() {
    if (overrideTheme.Get()) return overrideTheme.Get();
    const String& chosen = Settings::UI::Theme.Get();
    for (auto& theme : Content::ContentSystem::Themes().Get()) {
        if (theme->name == chosen) return std::make_shared<Theme>(Theme::From(*theme));
    }
    return chosen == "Light" ? Default::LightTheme() : Default::DarkTheme();
}

void Initialize() {
    Within app(&Lifetime::App());
    overrideTheme = Ref<ThemePointer>(ThemePointer());
    currentTheme = Computed(Deps{overrideTheme, Settings::UI::Theme, Content::ContentSystem::Themes()}, Choose);
    for (ThemeColor* color : ThemeColor::All()) color->Begin(color->In(*currentTheme.Get()));
    Watch(currentTheme, [](ThemePointer from, ThemePointer to) {
        auto blend = [from, to](float t) {
            for (ThemeColor* color : ThemeColor::All()) {
                Color end = color->In(*to);
                color->Change(t < 1 ? Lerp(color->In(*from), end, std::max(t, 0.0f)) : end);
            }
        };
        Spawn(Animation::AnimationSystem::Tween(nullptr, nullptr, blend, Animation::Easing::OutCubic, 0, 1,
            Animation::Duration::Short));
    });
}

}  // namespace Vantrel::Theme::ThemeSystem
