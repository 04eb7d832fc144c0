#include "UI/CompositeWidget.h"

#include "Extensions/ArrayExtensions.h"
#include "base/Try.h"

namespace Vantrel::UI {

void CompositeWidget::Mount(Scene::Object& parentObject) {
    keptOnMounted_ = onMounted_.size();
    keptOnUnmount_ = onUnmount_.size();
    root_ = nullptr;
    FollowChildren();
    try {
        Show(parentObject);
    } catch (...) {
        TakeDown();
        throw;
    }
}

void CompositeWidget::Show(Scene::Object& parentObject) {
    {
        Reactivity::ScopeBlock scope;
        BuildWithin([&] { root_ = Setup(); });
        purge_ = scope.Exit();
    }
    root_->width = width;
    root_->height = height;
    root_->margin = margin;
    if (!transform.IsAbsent()) root_->transform = transform;
    BuildWithin([&] { root_->group = FadeGroup(group.IsAbsent() ? root_->group : group); });
    root_->parent = parent;
    root_->Mount(parentObject);
    for (auto& effect : std::vector(onMounted_)) effect();
}

void CompositeWidget::TakeDown() {
    for (auto& effect : std::vector(onUnmount_)) Try(effect);
    onMounted_.resize(keptOnMounted_);
    onUnmount_.resize(keptOnUnmount_);
    std::exchange(purge_, nullptr)();
    RenewLifetime();
    if (root_) root_->Unmount();  // root_ is kept: a layout that is still running may use it
}

void CompositeWidget::UpdateChildren(const Widgets& changed) {
    children = WithoutNulls(changed);
    if (root_ && childrenContainer) childrenContainer->UpdateChildren(children);
}

void CompositeWidget::AppendChild(Handle<Widget> child) {
    if (!child) return;
    children = children.IsNull() ? Widgets{child} : Extensions::Push(children, child);
    if (root_ && childrenContainer) childrenContainer->AppendChild(std::move(child));
}

}  // namespace Vantrel::UI
