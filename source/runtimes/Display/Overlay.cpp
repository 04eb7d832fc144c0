#include "Display/Overlay.h"

#include "I18n/Runtimes.h"
#include "Internationalization/TextKeys.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Popup/PopupExtensions.h"

namespace Vantrel::Runtimes {

using namespace UI;
using namespace UI::Common;

Task<> ExplainFailure(String engineTitle) {
    auto message = I18n::Runtimes.Failure.Description(I18n::Text(engineTitle));
    co_await Popup::ShowErrorCancel([message] { return message; });
}

Handle<Widget> Backdrop::Setup() {
    transform_ = Ref(WidgetTransform{{-0.5f, -0.5f}, {1.5f, 1.5f}});
    auto dimming = Tween(Computed(showsLevel_, [](bool showsLevel) { return showsLevel ? 0.2f : 1.0f; }));
    auto group = Computed({opacity_, dimming}, [this, dimming] {
        return WidgetGroup{opacity_.Value() * dimming.Value(), false, false};
    });
    auto color = Computed(Theme::Main::Background, [](Color background) { return background.MultiplyAlpha(0.9f); });
    return New<Bg>()->Color(color)->Transform(transform_)->Group(group);
}

Task<> Backdrop::Come() {
    Render();
    co_await Tween([this](float t) { opacity_.Set(t); });
}

Task<> Backdrop::Go() {
    co_await Tween([this](float t) { opacity_.Set(1 - t); });
    Destroy();
}

Task<> Backdrop::Close(float duration) {
    auto narrow = [this](float t) { transform_.Set(WidgetTransform{{-0.5f, t / 2}, {1.5f, 1 - t / 2}}); };
    co_await Tween(narrow, {.duration = duration});
    Destroy();
}

}  // namespace Vantrel::Runtimes
