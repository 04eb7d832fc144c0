#include "UI/Common/Block.h"

#include "base/Frame.h"

namespace Vantrel::UI::Common {

// Invisible, but catches the pointer.
template <class... More> static Handle<Scene::Object> MakeInvisible(const char* name) {
    auto object = Scene::Object::Create<Scene::RawImage, More...>(name);
    auto& image = *object->template Get<Scene::RawImage>();
    image.color = {0, 0, 0, 0};
    image.isMaskable = false;
    return object;
}

Handle<Scene::Object> Block::Build() { return MakeInvisible<>("Block"); }

void Block::Bind() {
    if (transparent) return;
    auto& image = *GetObject().Get<Scene::RawImage>();
    WatchAndTrigger(Theme::Main::BlockBackground, [&image](Color now) { image.color = now; });
}

InputBlock::InputBlock(bool endsTyping) {
    if (endsTyping) Input::DropFocus();
    block_->Render();
}
Task<> BlockInput(float seconds) {
    InputBlock block;
    co_await Frame::Delay(seconds);
}

Handle<Scene::Object> Click::Build() { return MakeInvisible<Hooks::ClickableHook>("Click"); }

void Click::Bind() { GetObject().Get<Hooks::ClickableHook>()->onClick = onClick; }

Task<> Click::AsTask() {
    Completion<> tapped;
    onClick = [this, tapped] {
        tapped.TryComplete();
        Destroy();
    };
    Render();
    return tapped.GetTask();
}

}  // namespace Vantrel::UI::Common
