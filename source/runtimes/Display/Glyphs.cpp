#include "Display/Glyphs.h"

#include "Assets/Assets.h"
#include "Settings/Settings.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "base/Numbers.h"

namespace Vantrel::Runtimes {

using namespace UI;
using namespace UI::Common;

Handle<Widget> UIImg::Setup() {
    return New<Div>()->Children({
        New<Img>()->Texture(backgroundTexture)->Color(backgroundColor)->UV(uv),
        New<Img>()->Texture(foregroundTexture)->Color(foregroundColor)->UV(uv),
    });
}

static void AppendDigits(std::vector<int>& glyphs, int number) {
    do glyphs.push_back(number % 10);
    while ((number /= 10) > 0);
}

std::vector<int> IntegerText(double value) {
    std::vector<int> glyphs;
    AppendDigits(glyphs, std::max(ToInt(value), 0));
    return glyphs;
}

// Keep the single precision and each step: players compare these digits.
std::vector<int> PercentageText(double value) {
    auto fraction = static_cast<float>(value);
    if (fraction >= 1) return {Percent, 0, 0, 1};
    if (fraction >= 0.1f) {
        float tens = fraction * 10, ones = std::fmod(tens * 10, 10.0f), tenths = std::fmod(ones * 10, 10.0f);
        return {Percent, ToInt(tenths), Point, ToInt(ones), ToInt(tens)};
    }
    float ones = std::max(fraction * 100, 0.0f);
    return {Percent, ToInt(std::fmod(ones * 10, 10.0f)), Point, ToInt(ones)};
}

std::vector<int> SignedIntegerText(double value) {
    int number = ToInt(value);
    std::vector<int> glyphs;
    AppendDigits(glyphs, number == INT32_MIN ? INT32_MAX : std::abs(number));
    if (number != 0) glyphs.push_back(number < 0 ? Minus : Plus);
    return glyphs;
}

std::vector<int> TimeText(double value) {
    int seconds = std::max(ToInt(value), 0);
    std::vector<int> glyphs{seconds % 10, seconds / 10 % 6, Colon};
    AppendDigits(glyphs, seconds / 60);
    return glyphs;
}

Handle<Widget> MonoText::Setup() {
    cells_.clear();
    length_ = -1;
    root_ = New<Div>();
    Watch(value, [this](double now) { Show(now); });
    OnMounted([this] { Show(value.Value()); });
    return root_;
}

void MonoText::Show(double now) {
    auto glyphs = format(now);
    int length = static_cast<int>(glyphs.size());
    if (std::exchange(length_, length) != length) Arrange(length);
    for (int i = 0; i < length; ++i) {
        cells_[i].uv.Set({static_cast<float>(glyphs[i] % 10) * 0.1f, glyphs[i] < 10 ? 0.5f : 0.0f, 0.1f, 0.5f});
    }
}

// Keeps cells for the next longer number, and hides those that are not needed now.
void MonoText::Arrange(int length) {
    while (std::ssize(cells_) < std::max(length, bufferLength)) root_->AppendChild(MakeCell());
    float side = GetSide(alignment);
    float start = static_cast<float>(length) * (1 - side);
    for (int i = 0; i < std::ssize(cells_); ++i) {
        float right = (start - static_cast<float>(i)) * GlyphWidth;
        cells_[i].place.Set(i < length ? WidgetTransform{{side, 0.5f}, {side, 0.5f}, {right - GlyphWidth, -GlyphHeight / 2},
                                             {right, GlyphHeight / 2}}
                                       : WidgetTransform{.scale = 0});
    }
}

Handle<Widget> MonoText::MakeCell() {
    const auto& cell = cells_.emplace_back(Ref(WidgetTransform{.scale = 0}), Ref(Rect()));
    const auto& outline = bold ? (thin ? Assets::BoldBackgroundThin : Assets::BoldBackgroundNormal)
                               : (thin ? Assets::NormalBackgroundThin : Assets::NormalBackgroundNormal);
    return New<UIImg>()->ForegroundTexture(bold ? Assets::BoldForeground : Assets::NormalForeground)
        ->BackgroundTexture(outline)->ForegroundColor(foregroundColor)->BackgroundColor(backgroundColor)->UV(cell.uv)
        ->Transform(cell.place);
}

Dep<WidgetGroup> GetMetricGroup(const Dep<float>& secondsSinceChange) {
    if (!Settings::UI::MetricAnimation.Value()) return WidgetGroup{0.25f, false, false};
    return Computed(secondsSinceChange, [](float t) {
        auto wave = static_cast<float>(std::cos(2 * 3.14159265358979 * t));
        return WidgetGroup{0.25f + (wave + 1) * 0.25f * 0.5f, false, false};
    });
}

}  // namespace Vantrel::Runtimes
