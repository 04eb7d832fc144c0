#include "Theme/Theme.h"

#include "I18n/Themes.h"
#include "Values/HtmlColor.h"

namespace Vantrel::Theme {

Theme Theme::From(const Core::Content::ContentTheme& theme) {
    auto color = [](const String& text) { return HtmlColor::FromOrDefault(text); };
    return {theme.title,
        {color(theme.mainSurface), color(theme.mainBackground), color(theme.mainBackgroundAltFirst),
            color(theme.mainBackgroundAltSecond), color(theme.mainSuccess), color(theme.mainWarning)},
        {color(theme.textNormal), color(theme.textDisabled)},
        {color(theme.buttonNormal), color(theme.buttonHighlighted), color(theme.buttonPressed),
            color(theme.buttonDisabled)},
        theme.thumbnail, theme.background};
}

namespace Default {

// The colours are in the order of Theme's members.
static ThemePointer Make(Dep<String> title, std::initializer_list<const char*> colors) {
    auto next = [place = colors.begin()]() mutable { return HtmlColor::FromOrDefault(*place++); };
    return std::make_shared<Theme>(Theme{std::move(title), {next(), next(), next(), next(), next(), next()},
        {next(), next()}, {next(), next(), next(), next()}});
}

const ThemePointer& DarkTheme() {
    [[clang::no_destroy]] static const ThemePointer theme =
        Make(I18n::Themes.Dark, {"#000000", "#000020", "#0d001f", "#00121c", "#30a46c", "#e0575b", "#ffffff",
                                    "#ffffff40", "#ffffff20", "#ffffff40", "#ffffff10", "#ffffff08"});
    return theme;
}
const ThemePointer& LightTheme() {
    [[clang::no_destroy]] static const ThemePointer theme =
        Make(I18n::Themes.Light, {"#a38ff5", "#c2c2e6", "#d1c2e6", "#c2d1e6", "#3dd68c", "#f66f81", "#242424",
                                     "#24242440", "#ffffff80", "#ffffffc0", "#ffffff40", "#ffffff20"});
    return theme;
}

}  // namespace Default

}  // namespace Vantrel::Theme
