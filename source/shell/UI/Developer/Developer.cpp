#include "UI/Developer/Developer.h"

#include "Lifecycle/LifecycleSystem.h"
#include "Settings/Settings.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Texts.h"
#include "UI/Developer/TouchDisplay.h"

namespace Vantrel::UI::Developer {

namespace {

using Core::UI::Visibility;
using Lifecycle::LifecycleSystem::Time;

// The frame rate over the last second, updated every tenth of a second.
class FrameRate {
public:
    Ref<float> shown{0.0f};

    void Clear() {
        windows_.clear();
        shown.Set(0);
    }
    void CountFrame(double time) {
        std::erase_if(windows_, [&](Window& window) {
            ++window.frames;
            if (time - window.start < 1) return false;
            shown.Set(static_cast<float>(window.frames / (time - window.start)));
            return true;
        });
        if (windows_.empty() || time - windows_.back().start >= 0.1) windows_.push_back({time, 0});
    }

private:
    struct Window {
        double start;
        int frames;
    };
    std::vector<Window> windows_;
};

class Overlay : public CompositeWidget {
public:
    Layer GetLayer() const override { return Layer::Developer; }

protected:
    Handle<Widget> Setup() override {
        namespace Settings = Settings::Developer;
        Watch(Settings::ShowFps, [this](bool isShown) {
            if (isShown) frameRate_.Clear();
        });
        Watch(Settings::ShowTouches, [this](bool isShown) {
            if (!isShown) std::ranges::for_each(touches_, &TouchDisplay::Hide, &Handle<TouchDisplay>::operator*);
        });
        Watch(Time(), [this](double time) {
            if (Settings::ShowFps.Value()) frameRate_.CountFrame(time);
            if (Settings::ShowTouches.Value()) ShowTouches();
        });
        auto frames = Computed(frameRate_.shown, [](float value) { return FormatNumber(value, "N1"); });
        auto logged = Computed(DebugLogValue, [](float value) { return FormatNumber(value, "G10"); });
        return New<Common::Div>()->Children({
            MakePanel(frames, {120, 60}, {0, 0}, Settings::ShowFps, Settings::FpsVisibility),
            MakePanel(logged, {240, 60}, {1, 0}, Settings::DebugMode, Settings::DebugLogVisibility),
        });
    }

private:
    // The panel lies in a corner of the screen, and is scaled from there.
    Handle<Widget> MakePanel(const Dep<String>& text, Vector2 size, Vector2 corner, const Dep<bool>& isShown,
        const Dep<Visibility>& visibility) {
        auto scale = Tween(Computed(visibility, [](Visibility now) { return now.scale; }));
        auto alpha = Tween(Computed({isShown, visibility}, [=] { return isShown.Get() ? visibility.Get().alpha : 0; }));
        return New<Common::Bg>()
            ->Color(Theme::Main::Surface)
            ->Transform(Computed(scale, [=](float now) {
                return WidgetTransform{corner, corner, size / -2, size / 2, now, 0, corner};
            }))
            ->Group(Computed(alpha, [](float now) { return WidgetGroup{now, false, false}; }))
            ->Children({New<Common::Lbl>()->Text(text)->Margin(10)});
    }

    void ShowTouches() {
        const auto& touches = Touch::TouchSystem::Touches();
        while (touches_.size() < touches.size()) {
            touches_.push_back(New<TouchDisplay>());
            touches_.back()->Render();
        }
        for (size_t i = 0; i < touches_.size(); ++i) {
            if (i < touches.size()) touches_[i]->Update(touches[i]);
            else touches_[i]->Hide();
        }
    }

    FrameRate frameRate_;
    std::vector<Handle<TouchDisplay>> touches_;  // may be more than there are touches: hidden ones are reused
};

}  // namespace

void Start() { New<Overlay>()->Render(); }

}  // namespace Vantrel::UI::Developer
