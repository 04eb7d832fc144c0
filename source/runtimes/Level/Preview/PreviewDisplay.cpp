#include "Level/Preview/PreviewDisplay.h"

#include "Canvas/CanvasSystem.h"
#include "Level/Preview/PrintedNumbers.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Running/RuntimeUtils.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Scroll.h"
#include "UI/Common/Slider.h"
#include "UI/Common/Stacks.h"
#include "loop/Display.h"

namespace Vantrel::Runtimes::Level::Preview {

using namespace UI;
using namespace UI::Common;
using Lifecycle::LifecycleSystem::Time;

// ---- Scrolling ----

class CanvasScroll : public CompositeWidget {
public:
    explicit CanvasScroll(LevelPreviewRuntime& preview) : preview_(preview) {}
    Layer GetLayer() const override { return Layer::Runtime; }

    void Update() { numbers_->Update(); }
    void ScrollTo(float fraction) {
        float end = view_->View().Value().maxOffset;
        view_->ScrollTo(preview_.Canvas().isReversed ? end - end * fraction : end * fraction);
    }

protected:
    Handle<Widget> Setup() override {
        const PreviewCanvas& canvas = preview_.Canvas();
        const Rect &area = preview_.PlayArea(), safe = Display::SafeArea();
        Vector2 screen = Vantrel::Canvas::CanvasSystem::Size().Value() * area.Size() / safe.Size();
        float length = canvas.isVertical ? screen.y : screen.x, rest = length * (std::max(canvas.screens, 1.0f) - 1);
        view_ = canvas.isVertical ? Handle<ScrollView>(New<ScrollV>()) : New<ScrollH>();
        view_->SetOffset(canvas.isReversed ? rest : 0);
        Watch(view_->View(), [&canvas, length](const ScrollState& now) {
            Ref<float>(canvas.position).Set((canvas.isReversed ? now.maxOffset - now.offset : now.offset) / length);
        });

        // The view reserves a strip for its scrollbar, which the numbers must cover, too.
        constexpr float Strip = 10;
        numbers_ = New<PrintedNumbers>(preview_);
        numbers_->Transform({0, 0}, {1, 1}, {0, canvas.isVertical ? 0 : -Strip}, {canvas.isVertical ? Strip : 0, 0});
        auto content = New<Div>()->Children({numbers_});
        (canvas.isVertical ? content->height : content->width) = length + rest;
        view_->Children({content});
        return New<Div>()->Transform(RuntimeUtils::GetUITransform(area))->Children({view_});
    }

private:
    LevelPreviewRuntime& preview_;
    Handle<ScrollView> view_;
    Handle<PrintedNumbers> numbers_;
};

namespace {

// Half visible while the picture moves, fully visible when touched. A touch while it is invisible only shows it.
class Progress : public RunWidget {
public:
    Progress(const PreviewCanvas& canvas, Handler<float> scrollTo) : canvas_(canvas), scrollTo_(std::move(scrollTo)) {}
    void Update() override {}

protected:
    Handle<Widget> Setup() override {
        lastMove_ = shownUntil_ = -Runtime::Never;
        auto place = Computed(canvas_.position, [rest = canvas_.screens - 1](float position) {
            return rest > 0 ? std::clamp(position / rest, 0.0f, 1.0f) : 0;
        });
        Watch(place, [this] { lastMove_ = Time().Value(); });
        WatchAndTrigger(Time(), [this](double now) {
            look.Set(WidgetGroup{.alpha = std::max(0.5f * Fade(lastMove_, now), Fade(shownUntil_, now))});
        });
        return New<SliderBody>()->Percentage(place)->OnSlide([this](float fraction) {
            double now = Time().Value();
            if (Fade(std::max(lastMove_, shownUntil_), now) > 0) scrollTo_(fraction);
            shownUntil_ = now + 2;
        });
    }

private:
    static float Fade(double until, double now) {
        constexpr double Duration = 0.2;
        return static_cast<float>(std::clamp((until + Duration - now) / Duration, 0.0, 1.0));
    }
    const PreviewCanvas& canvas_;
    Handler<float> scrollTo_;
    double lastMove_ = 0, shownUntil_ = 0;
};

}  // namespace

// ---- The display ----

PreviewDisplay::PreviewDisplay(LevelPreviewRuntime& preview)
    : EndlessScreens(preview, preview.Setup().level->engine->title), preview_(preview) {}
PreviewDisplay::~PreviewDisplay() = default;

void PreviewDisplay::ShowDisplay() {
    scroll_ = New<CanvasScroll>(preview_);
    scroll_->Render();
    EndlessScreens::ShowDisplay();
}

void PreviewDisplay::UpdateDisplay() {
    scroll_->Update();
    EndlessScreens::UpdateDisplay();
}

void PreviewDisplay::HideDisplay() {
    EndlessScreens::HideDisplay();
    if (auto scroll = std::exchange(scroll_, nullptr)) scroll->Destroy();
}

// The first value of each element is the index of its layout numbers.
std::vector<RunElement> PreviewDisplay::MakeElements() {
    return {{1, 0, 60, New<Progress>(preview_.Canvas(), [this](float fraction) { ScrollTo(fraction); })}, MakeMenu()};
}

void PreviewDisplay::ScrollTo(float fraction) { scroll_->ScrollTo(fraction); }

// ---- For developers ----

static Handle<Routing::Route> OpenEntities(const String& title, LevelPreviewRuntime& preview) {
    auto make = [&preview](Routing::Route& route, int row) {
        String name = preview.Debug().GetEntityName(row, preview.Entities()[row].archetype);
        auto open = [&preview, name, row] {
            return New<Routes::DebugRowsRoute>(Format("Entity {0}", name), [&preview, row](Routing::Route& entity) {
                return Routes::MakeEntityRows(entity, preview.Script(), row);
            });
        };
        return New<Cols>()->Gap(60)->Children({Routes::DebugNumber(row), Routes::DebugName(name), Routes::DebugView(route, open)});
    };
    return New<Routes::DebugListRoute>(title, 60, static_cast<int>(preview.Entities().size()), make);
}

std::vector<Routes::DebugEntry> PreviewDisplay::MakeDebugEntries() {
    return {
        {"Entities", [this](const String& title) { return OpenEntities(title, preview_); }},
        Routes::ArchetypesEntry(preview_.Script(), preview_.Callbacks()),
        Routes::NodesEntry(preview_.Script().program),
    };
}

}  // namespace Vantrel::Runtimes::Level::Preview
