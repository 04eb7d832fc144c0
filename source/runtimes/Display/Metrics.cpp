#include "Display/Metrics.h"

#include "Assets/Assets.h"
#include "Display/Glyphs.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "Values/Formatting.h"

namespace Vantrel::Runtimes {

using namespace UI;
using namespace UI::Common;
using Core::UI::Metric;
using Formatting::ToResultPercentage;

namespace {

double ArcadeMax(const RunView& v) { return v.stats.MaxStat().arcadeScore.value; }
int Arcade(const RunView& v) { return v.Stat().GetResultArcadeScore(ArcadeMax(v)); }
int Accuracy(const RunView& v) { return v.Stat().ResultAccuracyScore(); }
int NotPerfect(const RunView& v) { return v.Stat().count.great + v.Stat().count.good + v.Stat().count.miss; }
float Share(const RunView& v, int part) { return ToResultPercentage(part, v.Stat().count.Total()); }

struct Bar {
    const Asset<Handle<Draw::Texture>>& icon;
    float (*fraction)(const RunView&);
    float (*lastChange)(const RunView&);  // the level time of the latest change
};
float InputTime(const RunView& v) { return v.Stat().input.time; }

const Bar ArcadeBar{Assets::ArcadeScoreMetric,
    [](const RunView& v) { return static_cast<float>(v.Stat().GetNormalizedArcadeScore(ArcadeMax(v))); },
    [](const RunView& v) { return v.Stat().arcadeScore.time; }};
const Bar AccuracyBar{Assets::AccuracyScoreMetric,
    [](const RunView& v) { return static_cast<float>(v.Stat().NormalizedAccuracyScore()); },
    [](const RunView& v) { return v.Stat().accuracyScore.time; }};
const Bar LifeBar{Assets::LifeMetric,
    [](const RunView& v) { return static_cast<float>(v.Stat().life.value) / static_cast<float>(v.stats.InitialLife()); },
    [](const RunView& v) { return v.Stat().life.time; }};
const Bar TimeBar{Assets::TimeMetric,
    [](const RunView& v) { return v.bgm.BgmDuration() > 0 ? v.run.Time() / v.bgm.BgmDuration() : 0; },
    [](const RunView&) { return 0.0f; }};
const Bar PerfectBar{Assets::PerfectMetric, [](const RunView& v) { return Share(v, v.Stat().count.perfect); }, InputTime};
const Bar NotPerfectBar{Assets::GreatGoodMissMetric, [](const RunView& v) { return Share(v, NotPerfect(v)); }, InputTime};
const Bar MissBar{Assets::MissMetric, [](const RunView& v) { return Share(v, v.Stat().count.miss); }, InputTime};

struct Row {
    const Bar* bar;  // null for the strip of errors
    NumberFormat format;
    int bufferLength;
    double (*value)(const RunView&);
};
// Indexed by Metric.
const Row Rows[] = {
    {&ArcadeBar, IntegerText, 7, [](const RunView& v) -> double { return Arcade(v); }},
    {&ArcadeBar, PercentageText, 5, [](const RunView& v) -> double { return ToResultPercentage(Arcade(v), 1000000); }},
    {&AccuracyBar, IntegerText, 7, [](const RunView& v) -> double { return Accuracy(v); }},
    {&AccuracyBar, PercentageText, 5, [](const RunView& v) -> double { return ToResultPercentage(Accuracy(v), 1000000); }},
    {&LifeBar, IntegerText, 4, [](const RunView& v) -> double { return v.Stat().life.value; }},
    {&TimeBar, TimeText, 4, [](const RunView& v) -> double { return v.run.Time(); }},
    {&PerfectBar, IntegerText, 7, [](const RunView& v) -> double { return v.Stat().count.perfect; }},
    {&PerfectBar, PercentageText, 5, [](const RunView& v) -> double { return Share(v, v.Stat().count.perfect); }},
    {&NotPerfectBar, IntegerText, 7, [](const RunView& v) -> double { return NotPerfect(v); }},
    {&NotPerfectBar, PercentageText, 5, [](const RunView& v) -> double { return Share(v, NotPerfect(v)); }},
    {&MissBar, IntegerText, 7, [](const RunView& v) -> double { return v.Stat().count.miss; }},
    {&MissBar, PercentageText, 5, [](const RunView& v) -> double { return Share(v, v.Stat().count.miss); }},
    {nullptr, SignedIntegerText, 4, [](const RunView& v) -> double { return std::nearbyint(v.Stat().error.value * 1000); }},
};
const Row& Find(Metric metric) {
    auto index = static_cast<size_t>(metric);
    if (index >= std::size(Rows)) throw Error("Invalid metric: metric=" + std::to_string(static_cast<int>(metric)));
    return Rows[index];
}

// An icon, with the track in the rest of the row.
Handle<Widget> MakeBarRow(const Handle<Draw::Texture>& icon, Handle<Widget> track) {
    return New<Div>()->Children({
        New<Cols>()->Margin(10)->Gap(10)->Children({New<Img>()->Texture(icon)->Width(40), std::move(track)}),
    });
}

class SimpleBar : public StatWidget {
public:
    SimpleBar(const RunView& view, const Bar& bar) : StatWidget(view), bar_(bar) {}
    void Update() override {
        float fraction = bar_.fraction(view_);
        fraction_.Set(fraction > 0 ? std::min(fraction, 1.0f) : 0);  // 0 for NaN
        sinceChange_.Set(view_.Since(bar_.lastChange(view_)));
    }

protected:
    Handle<Widget> Setup() override {
        fraction_ = Ref(0.0f);
        sinceChange_ = Ref(0.0f);
        auto filled = Computed(fraction_, [](float part) { return WidgetTransform{{0, 0}, {part, 1}}; });
        return MakeBarRow(bar_.icon, New<Div>()->Children({
            New<Bg>()->Color(Theme::Text::Normal)->Transform(filled)->Group(GetMetricGroup(sinceChange_)),
        }));
    }

private:
    const Bar& bar_;
    Ref<float> fraction_, sinceChange_;
};

class MetricValue : public StatWidget {
public:
    MetricValue(const RunView& view, const Row& row, float alignment) : StatWidget(view), row_(row), alignment_(alignment) {}
    void Update() override { value_.Set(row_.value(view_)); }

protected:
    Handle<Widget> Setup() override {
        value_ = Ref(0.0);
        return New<MonoText>()->Value(value_)->Format(row_.format)->BufferLength(row_.bufferLength)->Alignment(alignment_);
    }

private:
    const Row& row_;
    float alignment_;
    Ref<double> value_;
};

}  // namespace

Handle<RunWidget> CreateMetricBarWidget(const RunView& view, Metric metric) {
    const Row& row = Find(metric);
    if (!row.bar) return New<ErrorHeatmapBar>(view);
    return New<SimpleBar>(view, *row.bar);
}

Handle<RunWidget> CreateMetricValueWidget(const RunView& view, Metric metric, float alignment) {
    return New<MetricValue>(view, Find(metric), alignment);
}

// ---- The strip of errors: a pixel for each millisecond ----

constexpr int StripLength = 400, StripMiddle = 200, BrushRadius = 10;

Handle<Widget> ErrorHeatmapBar::Setup() {
    strip_ = New<Draw::Texture>(StripLength, 1, Draw::PixelFormat::Coverage);
    error_ = Ref(0.0f);
    sinceError_ = Ref(0.0f);
    lastTime_ = Stats::Never;
    OnUnmount([this] { strip_->Destroy(); });
    auto marker = Computed(error_, [](float error) {
        float place = std::clamp((error + 0.2f) / 0.4f, 0.0f, 1.0f);
        return WidgetTransform{{place, 0}, {place, 1}, {-3, 0}, {3, 0}};
    });
    return MakeBarRow(Assets::ErrorHeatmap, New<Img>()->Texture(strip_)->Group(GetMetricGroup(sinceError_))->Children({
        New<Bg>()->Color(Theme::Text::Normal)->Transform(marker),
    }));
}

void ErrorHeatmapBar::Update() {
    const auto& error = view_.Stat().error;
    // After a jump back to before the first error, there is nothing to brighten.
    if (std::exchange(lastTime_, error.time) != error.time && error.time != Stats::Never) Brighten(error.value);
    error_.Set(error.value);
    sinceError_.Set(view_.Since(error.time));
}

// Each hit adds a twentieth of what is missing to full brightness.
void ErrorHeatmapBar::Brighten(float error) {
    double middle = std::nearbyint(static_cast<double>(error * 1000)) + StripMiddle;
    auto pixels = strip_->Pixels();
    for (int i = 0; i < StripLength; ++i) {
        if (!(std::abs(i - middle) <= BrushRadius)) continue;
        float missing = 1 - static_cast<float>(pixels[i]) / 255;
        pixels[i] = static_cast<uint8_t>(std::lround((1 - 0.95f * missing) * 255));
    }
    strip_->Apply();
}

void ErrorHeatmapBar::Forget() {
    std::ranges::fill(strip_->Pixels(), 0);
    strip_->Apply();
}

}  // namespace Vantrel::Runtimes
