// Everything that can be pressed. Btn is the plain button: its colour shows its state, it plays sounds, and it runs a
// handler. HoldBtn repeats its action while it is held. The others are a Btn with content.
#pragma once
#include "UI/Common/Control.h"
#include "UI/NativeWidget.h"

namespace Vantrel::UI::Common {

// Chooses the colour while pressed, and the sounds. A transparent button is visible only under the pointer; a silent one
// plays no sounds.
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

// Triggers when it is pressed, not when it is clicked, and after 0.2 seconds in every frame until it is released.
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
// For buttons that replace another one in place: a double tap must not hit the new button, so the action does nothing for a
// moment after it is made. Don't rebuild a button that does the same as before, or a tap on it may be lost.
Action IgnoreDoubleTap(Action act);
// The row of buttons below a form or a text, at its right.
Handle<Widget> MakeButtonRow(Widgets buttons);

// A large icon over its title, with the count on a badge in the corner unless it is 0.
class LargeBtn : public CompositeBtn {
public:
    LargeBtn() : CompositeBtn(240, 220) {}
    PROPERTY(Handle<Draw::Texture>, icon, Icon)
    PROPERTY(Dep<String>, title, Title)
    PROPERTY(Dep<int>, count, Count, 0)

protected:
    Handle<Widget> Setup() override;
};

// A large button with the signed-in user's avatar.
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
