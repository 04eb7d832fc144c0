#include "Assets/Assets.h"
#include "Display/Combo.h"
#include "Display/Glyphs.h"
#include "Display/Judgment.h"
#include "Display/Metrics.h"
#include "Display/RunLayout.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "UI/Common/Images.h"
#include "shell/UI/WidgetFixture.h"
#include "support/ShownNumbers.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes;

namespace {

std::string Written(NumberFormat format, double value) {
    std::string text;
    for (int glyph : format(value)) text.insert(text.begin(), "0123456789.%+-:"[glyph]);
    return text;
}

struct SmallRun : Runtime, IStatRuntime, IBgmRuntime {
    Stats::Stat stat, maxStat;
    int InitialLife() const override { return 1000; }
    int MaxLife() const override { return 2000; }
    const Stats::Stat& Stat() const override { return stat; }
    const Stats::Stat& MaxStat() const override { return maxStat; }
    float BgmDuration() const override { return 60; }
};

class RunDisplayTest : public Vantrel::UI::WidgetTest {
protected:
    Handle<SmallRun> run = New<SmallRun>();
    RunView view{*run, *run, *run};

    DisplayConfiguration Configuration() {
        Core::EngineConfiguration::ConfigurationUI ui;
        Core::UI::Tween grow{2, 1, 0.2f, Core::UI::Ease::OutCubic}, fade{1, 0.5f, 0.5f, Core::UI::Ease::Linear};
        Core::UI::Animation animation{Shared(grow), Shared(fade)};
        ui.judgmentErrorStyle = Core::UI::JudgmentErrorStyle::Late;
        ui.judgmentErrorPlacement = Core::UI::JudgmentErrorPlacement::Top;
        ui.judgmentErrorMin = 10;
        ui.judgmentAnimation = ui.comboAnimation = Shared(animation);
        return {"", "engine", Shared(ui)};
    }
};

}  // namespace

TEST(GlyphsTest, NumbersAreWrittenAsPlayersKnowThem) {
    struct Case {
        NumberFormat format;
        double value;
        const char* text;
    };
    for (auto& [format, value, text] : std::initializer_list<Case>{
             {IntegerText, 0, "0"}, {IntegerText, 1234, "1234"}, {IntegerText, -5, "0"},
             {PercentageText, 1, "100%"}, {PercentageText, 0.5, "50.0%"}, {PercentageText, 0.0999, "9.9%"},
             {PercentageText, 0.001, "0.1%"}, {PercentageText, 0, "0.0%"}, {PercentageText, 0.29, "28.9%"},
             {PercentageText, 0.999, "99.8%"},
             {SignedIntegerText, 0, "0"}, {SignedIntegerText, 12, "+12"}, {SignedIntegerText, -7, "-7"},
             {TimeText, -2, "0:00"}, {TimeText, 59.9, "0:59"}, {TimeText, 60, "1:00"}, {TimeText, 7425, "123:45"},
         }) {
        EXPECT_EQ(Written(format, value), text) << value;
    }
}

TEST_F(RunDisplayTest, ElementsLieWhereTheirNumbersSay) {
    auto bar = CreateMetricBarWidget(view, Core::UI::Metric::Life);
    auto value = CreateMetricValueWidget(view, Core::UI::Metric::Life, 0);
    auto turned = CreateMetricValueWidget(view, Core::UI::Metric::Life, 0);
    std::vector<RunElement> elements{{0, 0, 60, bar}, {1, 0, 100, value}, {2, 0, 100, turned}};
    auto layout = New<RunLayout>()->PlayArea({0, 0, 1600, 800})->Elements(elements)->Numbers({
        1, 0.5f, 0.5f, 0.5f, 0.6f, 0.2f, 0, 1, 0, 1,
        -2, -1, 0, 0, 0.6f, 0.2f, 0, 0.5f, 0, 0,
        0, 0, 0, 0, 0.6f, 0.2f, 90, 1, 0, 0,
    });
    layout->Render();
    run->stat.life.value = 250;
    layout->Update();
    EXPECT_EQ(bar->GetObject().Place().Bounds(), (Rect{1080, 560, 240, 80}));
    EXPECT_EQ(value->GetObject().Place().Bounds(), (Rect{0, 0, 240, 80}));
    EXPECT_EQ(value->GetObject().Parent()->GetGroup()->alpha, 0.5f);
    Rect upright = turned->GetObject().Place().Bounds();
    EXPECT_NEAR(upright.x, 720, 0.01);
    EXPECT_NEAR(upright.height, 240, 0.01);
    layout->Destroy();
}

TEST_F(RunDisplayTest, ItFollowsTheRun) {
    using Core::UI::Metric;
    struct Case {
        Metric metric;
        const Assets::Texture& icon;
        const char* number;
        float filled;  // how much of the bar
    };
    const Case cases[] = {
        {Metric::Arcade, Assets::ArcadeScoreMetric, "250000", 0.25f},
        {Metric::ArcadePercentage, Assets::ArcadeScoreMetric, "25.0%", 0.25f},
        {Metric::Accuracy, Assets::AccuracyScoreMetric, "880000", 0.88f},
        {Metric::AccuracyPercentage, Assets::AccuracyScoreMetric, "88.0%", 0.88f},
        {Metric::Life, Assets::LifeMetric, "700", 0.7f},
        {Metric::Time, Assets::TimeMetric, "0:12", 0.2f},
        {Metric::Perfect, Assets::PerfectMetric, "12", 0.6f},
        {Metric::PerfectPercentage, Assets::PerfectMetric, "60.0%", 0.6f},
        {Metric::GreatGoodMiss, Assets::GreatGoodMissMetric, "8", 0.4f},
        {Metric::GreatGoodMissPercentage, Assets::GreatGoodMissMetric, "40.0%", 0.4f},
        {Metric::Miss, Assets::MissMetric, "1", 0.05f},
        {Metric::MissPercentage, Assets::MissMetric, "5.0%", 0.05f},
    };
    std::vector<RunElement> elements;
    std::vector<float> numbers;
    auto add = [&](float x, float y, float width, float height, const Handle<RunWidget>& widget, float boxHeight) {
        elements.push_back({static_cast<int>(elements.size()), 0, boxHeight, widget});
        numbers.insert(numbers.end(), {x, y, 0.5f, 0.5f, width, height, 0, 1, 0, 0});
    };
    float y = 0.9f;
    for (auto& row : cases) {
        add(-1.5f, y, 0.8f, 0.1f, CreateMetricBarWidget(view, row.metric), 60);
        add(-0.7f, y, 0.6f, 0.1f, CreateMetricValueWidget(view, row.metric, 0), 100);
        y -= 0.14f;
    }
    add(0.9f, 0.3f, 1, 0.25f, New<Judgment>(view, Configuration(), 0), 100);
    auto combo = New<ComboValue>(view, Configuration(), 0);
    add(0.9f, -0.1f, 1, 0.3f, combo, 100);
    add(0.9f, -0.35f, 1, 0.12f, New<ComboText>(view, Configuration(), 0), 100);
    auto layout = New<RunLayout>()->PlayArea({0, 0, 1600, 800})->Elements(elements)->Numbers(numbers);

    auto count = [] { return Counted::EmptyBin(), std::pair(Reactivity::CellBase::Live(), Scene::Object::Live()); };
    layout->Render();
    layout->Destroy();
    auto before = count();
    layout->Render();
    run->Start(device.Time() - 12);
    run->maxStat.arcadeScore.value = 100;
    run->stat = {.count = {.perfect = 12, .great = 4, .good = 3, .miss = 1}, .input = {11.9f, 1, 0.01f}, .arcadeScore = {11.9f, 25},
        .accuracyScore = {11.9f, 2.4}, .life = {11.9f, 700}, .combo = {11.9f, 37, 45}, .error = {11.9f, 0.01f}};
    Wait(0.05);
    layout->Update();
    for (size_t i = 0; i < std::size(cases); ++i) {
        SCOPED_TRACE(cases[i].number);
        auto& bar = elements[2 * i].widget->GetObject();
        Rect box = bar.Place().Bounds(), filled;
        bool hasIcon = false;
        bar.ForEach<Scene::RawImage>([&](Scene::RawImage& image) {
            if (image.texture == cases[i].icon) hasIcon = true;
            else filled = image.GetObject().Place().Bounds();
        });
        EXPECT_TRUE(hasIcon);
        float margin = box.height / 6;
        EXPECT_NEAR(filled.width / (box.Max().x - margin - filled.x), cases[i].filled, 0.002);
        auto found = Tests::FindNumbers(elements[2 * i + 1].widget->GetObject());
        ASSERT_EQ(found.size(), 1);
        EXPECT_EQ(found[0].text, cases[i].number);
    }
    EXPECT_EQ(Tests::FindNumbers(combo->GetObject()).at(0).text, "37");
    EXPECT_GT(combo->scale.Value(), 1);
    device.SavePicture("pictures/run-display.png");
    Wait(1);
    layout->Update();
    EXPECT_EQ(combo->scale.Value(), 1);
    run->Stop();
    layout->Destroy();
    EXPECT_EQ(count(), before);
}

TEST_F(RunDisplayTest, TheStripRemembersHowEarlyAndLateTheHitsWere) {
    using Core::UI::Metric;
    auto bar = CreateMetricBarWidget(view, Metric::ErrorHeatmap), value = CreateMetricValueWidget(view, Metric::ErrorHeatmap, 0);
    for (auto& widget : {bar, value}) widget->Render();
    auto findMarker = [&] {  // drawn last, at the latest error
        Rect place;
        bar->GetObject().ForEach<Scene::RawImage>([&](Scene::RawImage& image) { place = image.GetObject().Place().Bounds(); });
        return place.Center().x;
    };
    // The picture of the strip has a pixel for each millisecond from -200 to 199.
    auto isBright = [&](int milliseconds) {
        Handle<Draw::Texture> strip;
        bar->GetObject().ForEach<Scene::RawImage>([&](Scene::RawImage& image) {
            if (image.texture && image.texture != Assets::ErrorHeatmap.Get()) strip = image.texture;
        });
        return strip->Pixels()[static_cast<size_t>(milliseconds + 200)] > 0;
    };
    float time = 0;
    auto hit = [&](float error) {
        run->stat.error = {++time, error};
        for (auto& widget : {bar, value}) widget->Update();
        return Tests::FindNumbers(value->GetObject()).at(0).text;
    };
    EXPECT_EQ(hit(0.05f), "+50");
    float late = findMarker();
    EXPECT_EQ(hit(-0.12f), "-120");
    EXPECT_LT(findMarker(), late);
    for (int place : {-130, -120, 45, 60}) EXPECT_TRUE(isBright(place)) << place;
    for (int place : {-131, -50, 0, 61, 120}) EXPECT_FALSE(isBright(place)) << place;
    bar->Forget();
    EXPECT_FALSE(isBright(50));
    for (auto& widget : {bar, value}) widget->Destroy();
}

TEST_F(RunDisplayTest, ItLooksAsThePlayerLikes) {
    namespace Chosen = Settings::UI;
    enum { Perfect, Great, Good, Miss, Late, Early, AllPerfect, FullCombo, Pass, Fail, Background = 16, None = -1 };
    int number = Perfect;
    for (auto* colors : {&Chosen::PerfectJudgmentColors, &Chosen::GreatJudgmentColors, &Chosen::GoodJudgmentColors,
             &Chosen::MissJudgmentColors, &Chosen::PositiveJudgmentErrorColors, &Chosen::NegativeJudgmentErrorColors,
             &Chosen::AllPerfectComboColors, &Chosen::FullComboComboColors, &Chosen::PassComboColors, &Chosen::FailComboColors}) {
        colors->foreground.Set(Format("#00000{0}", number));
        colors->background.Set(Format("#00001{0}", number++));
    }
    // Returns the number that is hidden in the picture's colour. Backgrounds have 16 more.
    auto find = [](const Assets::Texture& picture) {
        int found = None;
        Scene::Object::Find("Canvas")->ForEach<Scene::RawImage>([&](Scene::RawImage& image) {
            if (image.texture == picture.Get() && image.color.a > 0) found = static_cast<int>(std::lround(image.color.b * 255));
        });
        return found;
    };
    struct Case {
        float judgment, error;
        Stats::Count count;
        int life, word, mark, combo;
    };
    for (bool isWanted : {false, true}) {
        for (auto* setting : {&Chosen::ThinJudgmentComboOutline, &Chosen::BoldComboNumber, &Chosen::ShowZeroCombo, &Chosen::MetricAnimation}) {
            setting->Set(isWanted);
        }
        std::vector<Handle<RunWidget>> widgets{New<Judgment>(view, Configuration(), 0), New<ComboValue>(view, Configuration(), 0),
            New<ComboText>(view, Configuration(), 0), CreateMetricBarWidget(view, Core::UI::Metric::Perfect)};
        for (auto& widget : widgets) widget->Render();
        for (auto& [judgment, error, count, life, word, mark, combo] : {
                 Case{1, 0.02f, {}, 9, Perfect, Late, AllPerfect},
                 Case{2, -0.02f, {.great = 1}, 9, Great, Early, FullCombo},
                 Case{3, 0.001f, {.good = 1}, 9, Good, None, Pass},
                 Case{0, 0.02f, {.miss = 1}, 0, Miss, None, Fail},
             }) {
            run->stat.count = count;
            run->stat.life.value = life;
            run->stat.input = {0, judgment, error};
            run->stat.error.value = error;
            for (auto& widget : widgets) widget->Update();
            EXPECT_EQ(find(Assets::JudgmentForeground), word);
            EXPECT_EQ(find(isWanted ? Assets::JudgmentBackgroundThin : Assets::JudgmentBackgroundNormal), word + Background);
            EXPECT_EQ(find(Assets::ErrorForeground), mark);
            EXPECT_EQ(find(isWanted ? Assets::BoldForeground : Assets::NormalForeground), isWanted ? combo : None);
            EXPECT_EQ(find(isWanted ? Assets::ComboBackgroundThin : Assets::ComboBackgroundNormal), isWanted ? combo + Background : None)
                << "there is none yet";
        }
        float brightness = 0;
        widgets.back()->GetObject().ForEach<Scene::Group>([&](Scene::Group& group) { brightness = group.alpha; });
        EXPECT_EQ(brightness, isWanted ? 0.5f : 0.25f) << "of the bar, right after a change";
        for (auto& widget : widgets) widget->Destroy();
        Wait(0.1);
    }
}

TEST_F(RunDisplayTest, LateAndEarlyHitsAreMarkedAsThePlayerLikes) {
    namespace Chosen = Configurations::Engine::UI;
    using enum Core::UI::JudgmentErrorStyle;
    using enum Core::UI::JudgmentErrorPlacement;
    auto ui = *Configuration().ui;
    auto style = Chosen::JudgmentErrorStyle("", "engine", ui.judgmentErrorStyle);
    auto placement = Chosen::JudgmentErrorPlacement("", "engine", ui.judgmentErrorPlacement);

    // Describes the marks beside the word, such as "arrow up" and "left".
    struct Mark {
        std::string look, side;
    };
    auto readMarks = [&](float error) {
        auto judgment = New<Judgment>(view, Configuration(), 0);
        judgment->Render();
        run->stat.input = {0, 1, error};
        run->stat.error.value = error;
        judgment->Update();
        Rect word;
        std::vector<Scene::RawImage*> images;
        judgment->GetObject().ForEach<Scene::RawImage>([&](Scene::RawImage& image) {
            if (image.texture == Assets::JudgmentForeground.Get()) word = image.GetObject().Place().Bounds();
            if (image.texture == Assets::ErrorForeground.Get()) images.push_back(&image);
        });
        std::vector<Mark> marks;
        for (auto* image : images) {
            auto place = image->GetObject().Place();
            Vector2 up = place.toScreen.Map({0, 1}) - place.toScreen.Map({0, 0}), way = place.Bounds().Center() - word.Center();
            auto nameOf = [](Vector2 to) {
                if (std::abs(to.x) < 0.5f && std::abs(to.y) < 0.5f) return "middle";
                return std::abs(to.x) > std::abs(to.y) ? (to.x > 0 ? "right" : "left") : to.y > 0 ? "up" : "down";
            };
            // The picture has the words for late and early above each other, and over them a row of signs.
            auto row = std::lround(image->uv.y * 4), column = std::lround(image->uv.x * 5);
            std::string look = row == 1 ? "late" : row == 2 ? "early" : column == 0 ? "+" : column == 1 ? "-"
                : std::string(column == 2 ? "triangle " : "arrow ") + nameOf(up);
            marks.push_back({look, nameOf(way)});
        }
        judgment->Destroy();
        return marks;
    };
    struct StyleCase {
        Core::UI::JudgmentErrorStyle style;
        const char *late, *early;
    };
    for (auto& [chosen, late, early] : std::initializer_list<StyleCase>{{Late, "late", "early"}, {Early, "early", "late"},
             {Plus, "+", "-"}, {Minus, "-", "+"}, {ArrowUp, "arrow up", "arrow down"}, {ArrowDown, "arrow down", "arrow up"},
             {ArrowLeft, "arrow left", "arrow right"}, {ArrowRight, "arrow right", "arrow left"},
             {TriangleUp, "triangle up", "triangle down"}, {TriangleDown, "triangle down", "triangle up"},
             {TriangleLeft, "triangle left", "triangle right"}, {TriangleRight, "triangle right", "triangle left"}}) {
        style.Set(chosen);
        EXPECT_EQ(readMarks(0.02f).at(0).look, late);
        EXPECT_EQ(readMarks(-0.02f).at(0).look, early);
    }
    struct PlacementCase {
        Core::UI::JudgmentErrorPlacement placement;
        std::vector<std::string> sides;
    };
    for (auto& [chosen, sides] : std::initializer_list<PlacementCase>{{Left, {"left"}}, {Right, {"right"}},
             {LeftRight, {"left", "right"}}, {Top, {"up"}}, {Bottom, {"down"}}, {TopBottom, {"up", "down"}}, {Center, {"middle"}}}) {
        placement.Set(chosen);
        std::vector<std::string> found;
        for (auto& mark : readMarks(0.02f)) found.push_back(mark.side);
        EXPECT_EQ(found, sides);
    }
    style.Set(None);
    EXPECT_TRUE(readMarks(0.02f).empty());
}
