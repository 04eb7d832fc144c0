// The colours and pictures in which the interface is drawn. Widgets bind to ThemeSystem's reactive colours, never to these.
#pragma once
#include <memory>

#include "Core/Content/ContentInfo.h"
#include "Reactivity/Dep.h"
#include "base/Geometry.h"

namespace Vantrel::Theme {

struct MainTheme {
    Color surface, background, backgroundAltFirst, backgroundAltSecond, success, warning;
};
struct TextTheme {
    Color normal, disabled;
};
struct ButtonTheme {
    Color normal, highlighted, pressed, disabled;
};

struct Theme {
    Dep<String> title;
    MainTheme main;
    TextTheme text;
    ButtonTheme button;
    Shared<Core::Vrl> thumbnail, background;  // may be null

    // Colours that cannot be read are transparent.
    static Theme From(const Core::Content::ContentTheme& theme);
};
// Compared by identity: two themes with the same content are different.
using ThemePointer = std::shared_ptr<const Theme>;

namespace Default {
const ThemePointer& DarkTheme();
const ThemePointer& LightTheme();
}

}  // namespace Vantrel::Theme
