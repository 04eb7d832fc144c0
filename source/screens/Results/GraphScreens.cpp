#include "Results/GraphScreens.h"

#include "Assets/Assets.h"
#include "Display/BucketDisplay.h"
#include "I18n/Common.h"
#include "I18n/Runtimes.h"
#include "Internationalization/TextKeys.h"
#include "Results/InputGraph.h"
#include "Stats/Graphs.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "UI/Common/Toggles.h"
#include "UI/Hooks.h"
#include "Values/Aggregate.h"
#include "Values/Formatting.h"
#include "base/Numbers.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Runtimes::InputResult;
using Text::Anchor;
namespace Graphs = Runtimes::Graphs;
namespace Stats = Runtimes::Stats;

const auto& Texts = I18n::Runtimes.Level.Result.Graphs;

struct GraphRoute : Routing::Form<Routing::Route> {
    const IResultRuntime& runtime;
    explicit GraphRoute(const IResultRuntime& shown) : runtime(shown) {}
    Handle<Draw::Texture> MenuIcon() override { return Assets::Graph; }
};

// A checkbox or radio button with a count and its percentage of the total. The numbers are faint while it is not chosen.
class CountRow : public UI::CompositeWidget {
public:
    CountRow(Handle<UI::Widget> choice, Dep<bool> isChosen, int count, int total)
        : choice_(std::move(choice)), isChosen_(std::move(isChosen)), count_(count), total_(total) {
        height = 60;
    }

protected:
    Handle<UI::Widget> Setup() override {
        auto color = Tween(Computed({isChosen_, Theme::Text::Normal, Theme::Text::Disabled}, [chosen = isChosen_] {
            return chosen.Get() ? Theme::Text::Normal.Get() : Theme::Text::Disabled.Get();
        }));
        auto number = [&](const String& text) { return New<Lbl>()->Text(text)->Width(120)->Alignment(Anchor::MiddleRight)->Color(color); };
        return New<Cols>()->Gap(60)->Children(
            {choice_, number(ToText(count_)), number(Formatting::ToResultPercentageString(count_, total_))});
    }

private:
    Handle<UI::Widget> choice_;
    Dep<bool> isChosen_;
    int count_, total_;
};

// ---- Judgments ----

// Each kind of judgment can be dimmed, so that the others stand out.
struct JudgmentGraphRoute : GraphRoute {
    using GraphRoute::GraphRoute;
    Dep<String> MenuTitle() override { return Texts.Judgment.Title; }

    Task<Routing::RouteContent> Setup() override {
        const auto& names = I18n::Common;
        const Stats::Count& count = runtime.Count();
        struct {
            Dep<String> name;
            int count;
        } const kinds[] = {{names.Perfect, count.perfect}, {names.Great, count.great}, {names.Good, count.good}, {names.Miss, count.miss}};

        int total = static_cast<int>(runtime.InputResults().size());
        std::vector<Handle<UI::Widget>> rows;
        std::vector<Dep<Color>> colors;
        for (auto& kind : kinds) {
            Ref<bool> isShown{true};
            colors.push_back(Computed({isShown, Theme::Text::Soften, Theme::Text::Disabled}, [isShown] {
                return isShown.Get() ? Theme::Text::Soften.Get() : Theme::Text::Disabled.Get();
            }));
            rows.push_back(New<CountRow>(New<Checkbox>()->Value(isShown)->Title(kind.name), isShown, kind.count, total));
        }
        auto getBar = [this](int input) -> InputGraph::Bar {
            float judgment = runtime.InputResults()[input].judgment;
            return {Graphs::GetHeight(judgment), Graphs::IsHit(judgment) ? static_cast<int>(judgment) - 1 : 3};
        };
        co_return Widgets({
            New<InputGraph>()->GetBar(getBar)->Colors(colors)->BarCount(total)->InputCount(runtime.InputCount()),
            New<Rows>()->PreferredHeight()->Gap(20)->Children(rows),
        });
    }
};

// ---- Accuracies ----

struct AccuracyGraphRoute : GraphRoute {
    using GraphRoute::GraphRoute;
    Dep<String> MenuTitle() override { return Texts.Accuracy.Title; }

    Task<Routing::RouteContent> Setup() override {
        Aggregate plain, absolute;  // with their signs, and without
        for (const InputResult& input : runtime.InputResults()) {
            if (!Graphs::IsHit(input.judgment)) continue;
            plain.Update(input.accuracy);
            absolute.Update(std::abs(input.accuracy));
        }
        Ref<bool> isAbsolute{false};
        auto shown = Computed(isAbsolute, [=](bool now) { return now ? absolute : plain; });
        int count = static_cast<int>(runtime.InputResults().size());
        co_return Widgets({
            New<Rows>()->PreferredHeight()->Gap(20)->Cross(UI::Alignment::End)->Children({
                New<InputGraph>()->GetBar([this](int input) { return GetBar(runtime.InputResults()[input]); })->IsAbsolute(isAbsolute)
                    ->BarCount(count)->InputCount(count),
                New<Checkbox>()->Value(isAbsolute)->Title(Texts.Accuracy.AbsValue),
            }),
            New<Rows>()->PreferredHeight()->Gap(20)->Children({
                MakeRow(Texts.Accuracy.Mean, shown, [](const Aggregate& all) { return all.mean; }),
                MakeRow(Texts.Accuracy.StDev, shown, [](const Aggregate& all) { return all.StDev(); }),
                MakeRow(Texts.Accuracy.Min, shown, [](const Aggregate& all) { return all.count ? all.min : 0; }),
                MakeRow(Texts.Accuracy.Max, shown, [](const Aggregate& all) { return all.count ? all.max : 0; }),
            }),
        });
    }

    static InputGraph::Bar GetBar(const InputResult& input) {
        float accuracy = Graphs::IsHit(input.judgment) ? input.accuracy : 0;
        return {std::clamp(Graphs::GetAccuracyHeight(accuracy), 0.0f, 1.0f) * 2 - 1};
    }

    // In whole milliseconds.
    static Handle<UI::Widget> MakeRow(const Dep<String>& title, const Dep<Aggregate>& shown, float (*get)(const Aggregate&)) {
        auto text = Computed(shown, [get](const Aggregate& all) { return ToText(ToInt(std::nearbyint(get(all) * 1000))); });
        return New<Cols>()->Height(40)->Gap(40)->Children({
            New<Lbl>()->Text(title)->Alignment(Anchor::MiddleRight),
            New<Lbl>()->Text(text)->Alignment(Anchor::MiddleLeft),
        });
    }
};

// ---- Buckets ----

// Shows how densely the values lie within a window. Dragging over it shows the value under the finger.
class DensityGraph : public UI::CompositeWidget {
public:
    DensityGraph() { height = 380; }
    PROPERTY(Handle<Draw::Texture>, texture, Texture)
    PROPERTY(Dep<Vector2>, range, Range)  // the window
    PROPERTY(Vector2, maxRange, MaxRange)  // of the whole picture
    PROPERTY(String, unit, Unit)           // the key of a text with a placeholder for the number

protected:
    Handle<UI::Widget> Setup() override {
        auto ends = Tween(Computed(range, [max = maxRange](Vector2 now) {
            float length = max.y - max.x;
            if (length == 0) return Vector2();
            return Vector2{std::clamp((now.x - max.x) / length, 0.0f, 1.0f), std::clamp((now.y - max.x) / length, 0.0f, 1.0f)};
        }));
        auto left = Computed(ends, [](Vector2 now) { return now.x; }), right = Computed(ends, [](Vector2 now) { return now.y; });
        auto uv = Computed(ends, [](Vector2 now) { return Rect{now.x, 0, now.y - now.x, 1}; });
        auto place = Computed(ends, [](Vector2 now) {
            return UI::WidgetTransform{{now.x, 0}, {now.y, 1}, {5 - 10 * now.x, 55}, {5 - 10 * now.y, -5}};
        });
        auto cursorColor = Computed({hasCursor_, Theme::Text::Normal}, [shown = hasCursor_] {
            return shown.Get() ? Theme::Text::Normal.Get() : Theme::Text::Normal.Get().WithAlpha(0);
        });
        auto chart = New<Div>()->Margin(20)->Children({
            New<Img>()->Texture(texture)->Color(Theme::Text::Soften)->UV(uv)->Transform(place),
            New<Bg>()->Color(Theme::Text::Normal)->Transform({0, 0}, {1, 0}, {0, 50}, {0, 55}),
            MakeEdge(left)->Color(Theme::Text::Normal),
            MakeEdge(right)->Color(Theme::Text::Normal),
            MakeEdge(cursor_)->Color(cursorColor),
            MakeMark(left, 60, MakeText(range, [](Vector2 now) { return ToText(now.x); }))->Alignment(Anchor::MiddleLeft),
            MakeMark(right, -60, MakeText(range, [](Vector2 now) { return ToText(now.y); }))->Alignment(Anchor::MiddleRight),
            MakeMark(cursor_, 0,
                MakeText(cursor_,
                    [max = maxRange, show = Formatting::GetFloatFormatter((maxRange.y - maxRange.x) / 10)](float now) {
            return show(max.x + (max.y - max.x) * now);
        }))->Color(cursorColor),
        });
        OnMounted([this, chart] { FollowFinger(chart); });
        return New<Btn>()->Children({chart});
    }

private:
    void FollowFinger(const Handle<Div>& chart) {
        auto& hook = GetObject().Add<Hooks::SlidableHook>();
        hook.onDown = hook.onUp = hook.onSlide = [this, chart = chart.Get()](Vector2 pixel) {
            hasCursor_.Set(true);
            float fraction = chart->GetObject().Place().FractionAt(pixel).x;
            cursor_.Set(fraction > 0 ? std::min(fraction, 1.0f) : 0);  // also for a chart without width
        };
    }

    // A vertical line, which stays inside the chart even at its ends.
    static Handle<Bg> MakeEdge(const Dep<float>& position) {
        return New<Bg>()->Transform(Computed(position, [](float x) {
            return UI::WidgetTransform{{x, 0}, {x, 1}, {-5 * x, 55}, {5 - 5 * x, 0}};
        }));
    }
    static Handle<Lbl> MakeMark(const Dep<float>& position, float offset, const Dep<String>& text) {
        return New<Lbl>()->Text(text)->Transform(Computed(position, [offset](float x) {
            return UI::WidgetTransform{{x, 0}, {x, 0}, {-5 * x - 60 + offset, 0}, {-5 * x + 60 + offset, 40}};
        }));
    }
    template <class T, class Show> Dep<String> MakeText(const Dep<T>& value, Show show) const {
        Dep<String> format = unit.IsBlank() ? Dep<String>("{0}") : I18n::Text(unit);
        return Computed({value, format}, [=] { return Format(format.Get(), show(value.Get())); });
    }

    Ref<bool> hasCursor_{false};
    Ref<float> cursor_{0.0f};
};

struct BucketGraphRoute : GraphRoute {
    int index;
    Handle<Draw::Texture> texture;
    BucketGraphRoute(const IResultRuntime& shown, int bucket, Handle<Draw::Texture> densities)
        : GraphRoute(shown), index(bucket), texture(std::move(densities)) {}
    Dep<String> MenuTitle() override { return Texts.Bucket.Title; }

    Task<Routing::RouteContent> Setup() override {
        auto bounds = runtime.LevelBucket().subspan(static_cast<size_t>(index) * 6, 6);
        std::array<Vector2, 3> windows{{{bounds[0], bounds[1]}, {bounds[2], bounds[3]}, {bounds[4], bounds[5]}}};
        auto counts = CountWithin(windows);
        int total = counts[0] + counts[1] + counts[2];

        Ref<int> chosen{2};
        const Dep<String> names[] = {I18n::Common.Perfect, I18n::Common.Great, I18n::Common.Good};
        std::vector<Handle<UI::Widget>> rows;
        for (int i = 0; i < 3; ++i) {
            auto isChosen = Computed(chosen, [i](int now) { return now == i; });
            rows.push_back(New<CountRow>(New<Radio>()->Value(chosen)->Index(i)->Title(names[i]), isChosen, counts[i], total));
        }
        co_return Widgets({
            New<Runtimes::BucketDisplay>(runtime, index)->Height(60),
            New<DensityGraph>()->Texture(texture)->Range(Computed(chosen, [windows](int now) { return windows[now]; }))
                ->MaxRange(windows[2])->Unit(runtime.Buckets()[index]->unit),
            New<Rows>()->PreferredHeight()->Gap(20)->Children(rows),
        });
    }

    // Counts each value for the first window that contains it.
    std::array<int, 3> CountWithin(const std::array<Vector2, 3>& windows) const {
        std::array<int, 3> counts{};
        for (const InputResult& input : runtime.InputResults()) {
            if (input.bucket != static_cast<float>(index)) continue;
            auto window = std::ranges::find_if(windows, [&](Vector2 one) { return one.x <= input.bucketValue && input.bucketValue <= one.y; });
            if (window != windows.end()) ++counts[static_cast<size_t>(window - windows.begin())];
        }
        return counts;
    }
};

}  // namespace

Handle<Routing::Route> JudgmentGraph(const IResultRuntime& runtime) { return New<JudgmentGraphRoute>(runtime); }
Handle<Routing::Route> AccuracyGraph(const IResultRuntime& runtime) { return New<AccuracyGraphRoute>(runtime); }
Handle<Routing::Route> BucketGraph(const IResultRuntime& runtime, int index, Handle<Draw::Texture> texture) {
    return New<BucketGraphRoute>(runtime, index, std::move(texture));
}

}  // namespace Vantrel::Routes
