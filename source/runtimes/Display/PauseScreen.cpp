#include "Display/PauseScreen.h"

#include "I18n/Runtimes.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"

namespace Vantrel::Runtimes {

using namespace UI::Common;

Dep<String> PauseScreen::MenuTitle() { return I18n::Runtimes.Pause.Title; }

Task<Routing::RouteContent> PauseScreen::Setup() {
    const auto& texts = I18n::Runtimes.Control;
    auto exit = MakeButton(Assets::XMark, texts.Exit, [this] { onNext(true); });
    Routing::RouteSection control{Assets::Control.Get(), texts.Title, {New<Grd>()->Children({exit})}};
    co_return Sections({control, makeDebug ? makeDebug(*this) : Routing::RouteSection()});
}

}  // namespace Vantrel::Runtimes
