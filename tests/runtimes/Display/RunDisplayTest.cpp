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
    int MaxLife() const override { return 1000; }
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
    auto layout = New<RunLayout>()->PlayArea({0, 0, 1600, 800})->Elements({{0, 0, 60, bar}, {1, 0, 100, value}})->Numbers({
        1, 0.5f, 0.5f, 0.5f, 0.6f, 0.2f, 0, 1, 0, 1,
        -2, -1, 0, 0, 0.6f, 0.2f, 0, 1, 0, 0,
    });
    layout->Render();
    run->stat.life.value = 250;
    layout->Update();
    EXPECT_EQ(bar->GetObject().Place().Bounds(), (Rect{1080, 560, 240, 80}));
    EXPECT_EQ(value->GetObject().Place().Bounds(), (Rect{0, 0, 240, 80}));
    layout->Destroy();
}

TEST_F(RunDisplayTest, ItFollowsTheRun) {
    std::vector<RunElement> elements;
    std::vector<float> numbers;
    auto add = [&](float x, float y, float width, float height, const Handle<RunWidget>& widget, float boxHeight) {
        elements.push_back({static_cast<int>(elements.size()), 0, boxHeight, widget});
        numbers.insert(numbers.end(), {x, y, 0.5f, 0.5f, width, height, 0, 1, 0, 0});
    };
    using Core::UI::Metric;
    for (int i = 0; i < 13; ++i) {
        float y = 0.9f - 0.14f * static_cast<float>(i);
        add(-1.5f, y, 0.8f, 0.1f, CreateMetricBarWidget(view, Metric(i)), 60);
        add(-0.7f, y, 0.6f, 0.1f, CreateMetricValueWidget(view, Metric(i), 0), 100);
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
    run->stat.life.value = 600;
    run->maxStat.arcadeScore.value = 100;
    float blocks[12] = {1, 1, 1}, life[8] = {0, 0, 0, 0, 0, 0, 1000, 1000}, zeros[4] = {}, ones[1] = {1};
    Stats::Config config(blocks, life, zeros, zeros, ones, zeros);
    for (int i = 0; i < 40; ++i) run->stat.Update(config, 0, 0, 11.9f, i % 8 == 0 ? 2 : 1, 0.004f * static_cast<float>(i % 9));
    Wait(0.05);
    layout->Update();
    EXPECT_GT(combo->scale.Value(), 1);
    device.SavePicture("pictures/run-display.png");
    Wait(1);
    layout->Update();
    EXPECT_EQ(combo->scale.Value(), 1);
    run->Stop();
    layout->Destroy();
    EXPECT_EQ(count(), before);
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
        for (auto* setting : {&Chosen::ThinJudgmentComboOutline, &Chosen::BoldComboNumber, &Chosen::ShowZeroCombo}) setting->Set(isWanted);
        std::vector<Handle<RunWidget>> widgets{New<Judgment>(view, Configuration(), 0), New<ComboValue>(view, Configuration(), 0),
            New<ComboText>(view, Configuration(), 0)};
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
        for (auto& widget : widgets) widget->Destroy();
        Wait(0.1);
    }
}
