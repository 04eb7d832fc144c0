#include "Engine/Tutorial/TutorialDisplay.h"

#include "Assets/Assets.h"
#include "Internationalization/TextKeys.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Runtimes::Engine::Tutorial {

using namespace UI;
using namespace UI::Common;

namespace {

// Fades out when there is no instruction.
class Instruction : public RunWidget {
public:
    explicit Instruction(const EngineTutorialRuntime& tutorial) : tutorial_(tutorial) {}
    void Update() override { text_.Set(tutorial_.Instruction()); }

protected:
    Handle<Widget> Setup() override {
        auto alpha = Tween(Computed(text_, [](const String& text) { return text.IsNull() ? 0.0f : 1.0f; }));
        WatchAndTrigger(alpha, [this](float now) { look.Set(WidgetGroup{.alpha = now}); });
        return New<Lbl>()->Text(Computed({text_, I18n::Update()}, [this] {
            return text_.Value().IsNull() ? "" : I18n::TextValue(text_.Value());
        }));
    }

private:
    const EngineTutorialRuntime& tutorial_;
    Ref<String> text_{String()};
};

class NavigationButton : public RunWidget {
public:
    NavigationButton(EngineTutorialRuntime& tutorial, bool isNext) : tutorial_(tutorial), isNext_(isNext) {}
    void Update() override {}

protected:
    Handle<Widget> Setup() override {
        return New<ImgBtn>()->Icon(isNext_ ? Assets::AngleRight.Get() : Assets::AngleLeft.Get())->OnClick([this] {
            if (!tutorial_.IsPaused()) tutorial_.Navigate(isNext_ ? 1 : -1);
        });
    }

private:
    EngineTutorialRuntime& tutorial_;
    bool isNext_;
};

}  // namespace

// The first value of each element is the index of its layout numbers.
std::vector<RunElement> TutorialDisplay::MakeElements() {
    return {
        {3, 0, 60, New<Instruction>(tutorial_)},
        {1, 60, 60, New<NavigationButton>(tutorial_, false)},
        {2, 60, 60, New<NavigationButton>(tutorial_, true)},
        MakeMenu(),
    };
}

std::vector<Routes::DebugEntry> TutorialDisplay::MakeDebugEntries() {
    const Script::Program& program = tutorial_.Script().program;
    auto entry = [&](const char* title, CallbackType type) {
        const Callback& callback = tutorial_.Callbacks().Get(0, static_cast<int>(type));
        return Routes::CallbackEntry(title, program, callback.isEmpty ? -1 : callback.node);
    };
    return {
        entry("preprocess", CallbackType::Preprocess),
        entry("navigate", CallbackType::Navigate),
        entry("update", CallbackType::Update),
        Routes::NodesEntry(program),
    };
}

}  // namespace Vantrel::Runtimes::Engine::Tutorial
