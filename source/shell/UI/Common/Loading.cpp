#include "UI/Common/Loading.h"

#include "Lifecycle/LifecycleSystem.h"
#include "Theme/ThemeSystem.h"

namespace Vantrel::UI::Common {

Handle<Scene::Object> Loading::Build() {
    auto ring = Scene::Object::Create("Loading");
    static constexpr Vector2 Places[] = {{-1, -1}, {0, -1}, {1, -1}, {1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}};
    for (Vector2 place : Places) {
        auto dot = Scene::Object::Create<Scene::RawImage>("Glow");
        dot->Get<Scene::RawImage>()->isPointerTarget = false;
        dot->rect.anchorMin = place * 0.375f + Vector2{0.375f, 0.375f};
        dot->rect.anchorMax = place * 0.375f + Vector2{0.625f, 0.625f};
        dot->SetParent(ring.Get());
    }
    return ring;
}

// Each dot shrinks and fades for a second, an eighth of a second ahead of the one before it.
void Loading::Bind() {
    std::vector<Scene::RawImage*> dots;
    GetObject().ForEach<Scene::RawImage>([&](Scene::RawImage& dot) {
        dot.isMaskable = maskable;
        dots.push_back(&dot);
    });
    WatchAndTrigger(Lifecycle::LifecycleSystem::Time(), [dots](double time) {
        for (size_t i = 0; i < dots.size(); ++i) {
            auto age = static_cast<float>(std::fmod(time + static_cast<double>(i) * 0.125, 1));
            float scale = (1 - age) * 0.5f + 0.5f;
            dots[i]->GetObject().rect.scale = {scale, scale};
            dots[i]->color = Theme::Text::Normal.Value().MultiplyAlpha(1 - age);
        }
    });
}

void Lazy::Layout() {
    if (hasActivated_) child->Layout();
}

void Lazy::Cull() {
    if (!IsOnScreen()) return;
    if (std::exchange(hasActivated_, true)) child->Cull();
    else MountLate(*child);
}

void Lazy::Unbind() {
    if (std::exchange(hasActivated_, false)) child->Unmount();
}

}  // namespace Vantrel::UI::Common
