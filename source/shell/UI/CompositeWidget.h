// A widget that is made of others: Setup builds a tree and gives its root, anew each time the widget is mounted.
#pragma once
#include "UI/Widget.h"

namespace Vantrel::UI {

class CompositeWidget : public Widget {
public:
    // Run after mounting and before unmounting. What Setup registers holds for that one time.
    void OnMounted(Action effect) { onMounted_.push_back(std::move(effect)); }
    void OnUnmount(Action effect) { onUnmount_.push_back(std::move(effect)); }

    Scene::Object& GetObject() const override { return root_->GetObject(); }
    bool IsMounted() const override { return root_ && root_->IsMounted(); }
    void Mount(Scene::Object& parent) override;
    void Unmount() override {
        if (IsMounted()) TakeDown();
    }
    void Layout() override {
        if (root_) root_->Layout();
    }
    void Cull() override {
        if (root_) root_->Cull();
    }
    void SetTransform(Vector2 anchorMin, Vector2 anchorMax, Vector2 offsetMin, Vector2 offsetMax) override {
        root_->SetTransform(anchorMin, anchorMax, offsetMin, offsetMax);
    }
    float GetPreferredWidth(float height) override { return root_->GetPreferredWidth(height); }
    float GetPreferredHeight(float width) override { return root_->GetPreferredHeight(width); }
    void OnChildrenPreferredSizeChanged() override { root_->OnChildrenPreferredSizeChanged(); }
    // What is given here is there at the next mounting, too.
    void UpdateChildren(const Widgets& children) override;
    void AppendChild(Handle<Widget> child) override;

protected:
    virtual Handle<Widget> Setup() = 0;
    // The widget of the tree that takes this one's children, if any does. Setup sets it, and hands it the children.
    Handle<Widget> childrenContainer;

private:
    void Show(Scene::Object& parent);
    void TakeDown();

    Handle<Widget> root_;
    Action purge_;
    std::vector<Action> onMounted_, onUnmount_;
    size_t mountedBefore_ = 0, unmountBefore_ = 0;  // how many were registered before Setup
};

}  // namespace Vantrel::UI
