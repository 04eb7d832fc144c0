// Rectangles that catch the pointer. Rendered without a parent, they lie above all screens and popups.
#pragma once
#include "Theme/ThemeSystem.h"
#include "UI/Hooks.h"
#include "UI/NativeWidget.h"

namespace Vantrel::UI::Common {

// Swallows every touch, and dims what lies below unless it is transparent.
class Block : public NativeWidget {
public:
    PROPERTY(bool, transparent, Transparent)
    Layer GetLayer() const override { return Layer::Block; }

protected:
    Handle<Scene::Object> Build() override;
    void Bind() override;
};

// Blocks all touches in the whole app for as long as it exists, and ends typing unless that goes on beside it.
class InputBlock {
public:
    explicit InputBlock(bool endsTyping = true);
    InputBlock(const InputBlock&) = delete;
    ~InputBlock() { block_->Destroy(); }

private:
    Handle<Block> block_ = New<Block>()->Transparent(true);
};
Task<> BlockInput(float seconds);

// Reports taps; invisible.
class Click : public NativeWidget {
public:
    PROPERTY(Action, onClick, OnClick)
    Layer GetLayer() const override { return Layer::Block; }

    // Renders the widget. The next tap removes it and ends the task. For a single use.
    Task<> AsTask();

protected:
    Handle<Scene::Object> Build() override;
    void Bind() override;
};

}  // namespace Vantrel::UI::Common
