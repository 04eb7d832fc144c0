// A widget with scene objects of its own: a text, a picture, a container, a scroll view.
//
// Build makes the template of the class, once in the whole run; every mount clones it, and Bind wires the clone to this
// widget's settings and values. So Build must not look at the settings, which differ from widget to widget.
#pragma once
#include "UI/Widget.h"

namespace Vantrel::UI {

class NativeWidget : public Widget {
public:
    Scene::Object& GetObject() const override { return *object_; }
    bool IsMounted() const override { return object_ && object_->Exists(); }
    void Mount(Scene::Object& parent) override;
    void Unmount() override;
    // Stretches every child inside its margins.
    void Layout() override;
    void Cull() override;
    void SetTransform(Vector2 anchorMin, Vector2 anchorMax, Vector2 offsetMin, Vector2 offsetMax) override;
    float GetPreferredWidth(float) override { return Size::Full; }
    float GetPreferredHeight(float) override { return Size::Full; }
    void OnChildrenPreferredSizeChanged() override {}
    void UpdateChildren(const Widgets& children) override;
    void AppendChild(Handle<Widget> child) override;

protected:
    // The template: an object with the class's name and the components that it needs.
    virtual Handle<Scene::Object> Build() = 0;
    // Watches made here end when the widget is unmounted.
    virtual void Bind() {}
    virtual void Unbind() {}
    // Where the children are mounted.
    virtual Scene::Object& GetChildrenContainer() const { return *object_; }

    bool IsOnScreen() const;
    // While this is true, changed measures of children can be ignored: the layout is still to come.
    bool IsMountingChildren() const { return isMountingChildren_; }
    // Mounts a widget that is not in `children` while this one is shown, such as a row of a list. If that fails, the error
    // is logged and the place stays empty.
    void MountLate(Widget& widget);
    void MountChildren();
    void UnmountChildren();

private:
    void ForEachChild(void (*visit)(Widget& child));
    void Show();
    void Refresh();

    Handle<Scene::Object> object_;
    bool isMountingChildren_ = false;
    std::optional<Widgets> replacement_;  // the new children, if they were replaced while being mounted
};

namespace UISystem {
// Makes the hidden object under which the templates live.
void Initialize();
}

}  // namespace Vantrel::UI
