// Rectangles that take the pointer. Shown by themselves they lie on the layer above all screens and popups.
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

// Keeps every touch and every key from the whole app for as long as it lives.
class InputBlock {
public:
    InputBlock();
    InputBlock(const InputBlock&) = delete;
    ~InputBlock() { block_->Destroy(); }

private:
    Handle<Block> block_ = New<Block>()->Transparent(true);
};

// Reports taps, and is not seen.
class Click : public NativeWidget {
public:
    PROPERTY(Action, onClick, OnClick)
    Layer GetLayer() const override { return Layer::Block; }

    // Shows itself, and ends with the next tap. For one use.
    Task<> AsTask();

protected:
    Handle<Scene::Object> Build() override;
    void Bind() override;
};

}  // namespace Vantrel::UI::Common
