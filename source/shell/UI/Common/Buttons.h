// Everything that can be pressed. Btn is the plain one: it shows its state by its colour, sounds, and runs a handler. HoldBtn
// acts as long as it is held. The others are a Btn with things on it.
#pragma once
#include "UI/Common/Control.h"
#include "UI/NativeWidget.h"

namespace Vantrel::UI::Common {

// The look while pressed, and the sounds. A transparent one is seen only under the pointer; a silent one has no sounds.
enum class BtnType { Normal, Success, Warning, Transparent, Silent };

class Btn : public NativeWidget {
public:
    PROPERTY(BtnType, type, Type)
    PROPERTY(Dep<bool>, enabled, Enabled, true)
    PROPERTY(bool, maskable, Maskable)
    PROPERTY(Action, onClick, OnClick)

protected:
    Handle<Scene::Object> Build() override;
    void Bind() override;
    virtual void PressBegan() {}
    virtual void PressEnded() {}

private:
    Color GetColor(bool isEntered, bool isPressed) const;
};

// Acts when it is pressed, not when it is clicked, and after a moment in every frame until it is let go.
class HoldBtn : public Btn {
public:
    PROPERTY(Action, onTrigger, OnTrigger)

protected:
    void Bind() override;
    void PressBegan() override;
    void PressEnded() override;

private:
    double repeatTime_ = 0;
};

class CompositeBtn : public Control {
public:
    PROPERTY(BtnType, type, Type)
    PROPERTY(Action, onClick, OnClick)

protected:
    using Control::Control;
    Handle<Btn> MakeBtn(Widgets content);
    virtual Handle<Btn> CreateBtn() { return New<Btn>(); }
};

class LblBtn : public CompositeBtn {
public:
    LblBtn() : CompositeBtn(240, 60) {}
    PROPERTY(Dep<String>, title, Title)

protected:
    Handle<Widget> Setup() override;
};

class ImgBtn : public CompositeBtn {
public:
    ImgBtn() : CompositeBtn(60, 60) {}
    PROPERTY(Dep<Handle<Draw::Texture>>, icon, Icon)
    PROPERTY(float, padding, Padding, 10)

protected:
    Handle<Widget> Setup() override;
};

class ImgHoldBtn : public ImgBtn {
public:
    PROPERTY(Action, onTrigger, OnTrigger)

protected:
    Handle<Btn> CreateBtn() override { return New<HoldBtn>()->OnTrigger(onTrigger); }
};

class ImgLblBtn : public CompositeBtn {
public:
    ImgLblBtn() : CompositeBtn(240, 60) {}
    PROPERTY(Dep<Handle<Draw::Texture>>, icon, Icon)
    PROPERTY(Dep<String>, title, Title)

protected:
    Handle<Widget> Setup() override;
};
// The usual button of a screen.
Handle<ImgLblBtn> MakeButton(Handle<Draw::Texture> icon, Dep<String> title, Action click);

// A large icon over its title, with a badge in the corner while there is something to count.
class LargeBtn : public CompositeBtn {
public:
    LargeBtn() : CompositeBtn(240, 220) {}
    PROPERTY(Handle<Draw::Texture>, icon, Icon)
    PROPERTY(Dep<String>, title, Title)
    PROPERTY(Dep<int>, count, Count, 0)

protected:
    Handle<Widget> Setup() override;
};

// The picture of whoever is signed in.
class AccountBtn : public CompositeBtn {
public:
    AccountBtn() : CompositeBtn(240, 220) {}
    PROPERTY(Dep<String>, title, Title)

protected:
    Handle<Widget> Setup() override;
};

// An entry of a menu.
class MenuBtn : public CompositeBtn {
public:
    MenuBtn() : CompositeBtn(Size::Full, 80) { type = BtnType::Transparent; }
    PROPERTY(Handle<Draw::Texture>, icon, Icon)
    PROPERTY(Dep<String>, title, Title)

protected:
    Handle<Widget> Setup() override;
};

}  // namespace Vantrel::UI::Common
