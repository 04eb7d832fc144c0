// Pairs of colours, as the display of a run has them: of a glyph's fill and of its outline.
#pragma once
#include "Reactivity/Dep.h"
#include "Settings/Settings.h"
#include "Values/HtmlColor.h"

namespace Vantrel::Runtimes::ColorUtils {

using Colors = std::pair<Color, Color>;
inline constexpr Colors ClearColors{{0, 0, 0, 0}, {0, 0, 0, 0}};

// As the texts are now; one that names no colour is clear.
inline Colors Parse(const std::pair<Dep<String>, Dep<String>>& texts) {
    return {HtmlColor::FromOrDefault(texts.first.Get()), HtmlColor::FromOrDefault(texts.second.Get())};
}
inline Colors Read(const Settings::UI::ColorPair& chosen) { return Parse({chosen.foreground, chosen.background}); }

}  // namespace Vantrel::Runtimes::ColorUtils
