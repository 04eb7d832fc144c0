// Pairs of colours, as the in-game widgets have them.
#pragma once
#include "Reactivity/Dep.h"
#include "Values/HtmlColor.h"

namespace Vantrel::Runtimes::ColorUtils {

inline constexpr std::pair<Color, Color> ClearColors{{0, 0, 0, 0}, {0, 0, 0, 0}};

// As the texts are now; one that names no colour is clear.
inline std::pair<Color, Color> Parse(const std::pair<Dep<String>, Dep<String>>& texts) {
    return {HtmlColor::FromOrDefault(texts.first.Get()), HtmlColor::FromOrDefault(texts.second.Get())};
}

}  // namespace Vantrel::Runtimes::ColorUtils
