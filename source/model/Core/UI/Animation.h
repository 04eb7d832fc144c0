// How the elements of the display look and move during a play. Engines bring the defaults, players change them.
#pragma once
#include <functional>

#include "Core/UI/Ease.h"
#include "Json/Record.h"

namespace Vantrel::Core::UI {

// A number that changes over time.
struct Tween {
    RECORD(Tween,
        (float, from, Needed),
        (float, to, Needed),
        (float, duration, Needed),  // in seconds
        (Ease, ease, Needed))

    // Returns a function from seconds to the number. Back and elastic curves overshoot the range. An invalid ease fails
    // here, not when that function is called.
    std::function<float(float)> Func() const;
};

struct Visibility {
    RECORD(Visibility,
        (float, scale, Needed),
        (float, alpha, Needed))
};

struct Animation {
    RECORD(Animation,
        (Shared<Tween>, scale, Needed),
        (Shared<Tween>, alpha, Needed))
};

// What a display of numbers shows.
ENUMERATION_WITH_TEXTS(Metric, "Common.UI.Metric",
    Arcade, ArcadePercentage, Accuracy, AccuracyPercentage, Life, Time, Perfect, PerfectPercentage,
    GreatGoodMiss, GreatGoodMissPercentage, Miss, MissPercentage, ErrorHeatmap);

// How a judgment is marked as late or early, and where. A style is named after its mark for late judgments.
ENUMERATION_WITH_TEXTS(JudgmentErrorStyle, "Common.UI.JudgmentErrorStyle",
    None, Late, Early, Plus, Minus, ArrowUp, ArrowDown, ArrowLeft, ArrowRight,
    TriangleUp, TriangleDown, TriangleLeft, TriangleRight);
ENUMERATION_WITH_TEXTS(JudgmentErrorPlacement, "Common.UI.JudgmentErrorPlacement",
    Left, Right, LeftRight, Top, Bottom, TopBottom, Center);

}  // namespace Vantrel::Core::UI
