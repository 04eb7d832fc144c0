// Pairs of colours for the display of a run: for the fill of a glyph, and for its outline.
#pragma once
#include "Reactivity/Dep.h"
#include "Settings/Settings.h"
#include "Values/HtmlColor.h"

namespace Vantrel::Runtimes::ColorUtils {

using Colors = std::pair<Color, Color>;
inline constexpr Colors ClearColors{{0, 0, 0, 0}, {0, 0, 0, 0}};

// Parses the texts as they are now. One that is not a colour becomes transparent.
inline Colors Parse(const std::pair<Dep<String>, Dep<String>>& texts) {
    return {HtmlColor::FromOrDefault(texts.first.Get()), HtmlColor::FromOrDefault(texts.second.Get())};
}
inline Colors Read(const Settings::UI::ColorPair& chosen) { return Parse({chosen.foreground, chosen.background}); }

}  // namespace Vantrel::Runtimes::ColorUtils
