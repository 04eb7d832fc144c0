// A widget that is made of other widgets. Setup builds the tree and returns its root; it runs again at every mount.
#pragma once
#include "UI/Widget.h"

namespace Vantrel::UI {

class CompositeWidget : public Widget {
public:
    // The effects run after mounting and before unmounting. Those that Setup registers are dropped at the unmount.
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
    // Children set here are kept for the next mount, too.
    void UpdateChildren(const Widgets& children) override;
    void AppendChild(Handle<Widget> child) override;

protected:
    virtual Handle<Widget> Setup() = 0;
    // The widget in the tree that holds this widget's children, if any. Setup sets it and passes it the children.
    Handle<Widget> childrenContainer;

private:
    void Show(Scene::Object& parent);
    void TakeDown();

    Handle<Widget> root_;
    Action purge_;
    std::vector<Action> onMounted_, onUnmount_;
    size_t keptOnMounted_ = 0, keptOnUnmount_ = 0;  // how many effects were registered before Setup
};

}  // namespace Vantrel::UI
