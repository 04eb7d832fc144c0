// The glow behind all screens, and the marks that show touches to developers.
#include "Canvas/GlowSystem.h"
#include "UI/Common/Containers.h"
#include "UI/Developer/TouchDisplay.h"
#include "gallery/Gallery.h"

namespace Vantrel::Gallery {

// A ripple, halfway through.
static const Page glow("shell-glow", [](Scene::Object&) {
    Spawn(Glow::GlowSystem::Animate([](float, float radius, float largest) { return 1 - radius / largest; }, 0.5f));
});

static const Page touches("shell-touches", [] {
    std::vector<Handle<UI::Widget>> shown;
    for (int i = 0; i < 9; ++i) {
        float angle = static_cast<float>(i) * 0.7f, way = static_cast<float>(i) * 12;
        auto display = New<UI::Developer::TouchDisplay>();
        display->Update({.x = 111 + 150.0f * static_cast<float>(i), .y = 400, .dX = way * std::cos(angle), .dY = way * std::sin(angle)});
        shown.push_back(display);
    }
    return New<UI::Common::Div>()->Children(shown);
});

}  // namespace Vantrel::Gallery
