#include "UI/CompositeWidget.h"

namespace Vantrel::UI {

void CompositeWidget::Mount(Scene::Object& parentObject) {
    mountedBefore_ = onMounted_.size();
    unmountBefore_ = onUnmount_.size();
    {
        Reactivity::ScopeBlock scope;
        BuildWithin([&] { root_ = Setup(); });
        purge_ = scope.Exit();
    }
    root_->width = width;
    root_->height = height;
    root_->margin = margin;
    if (!transform.IsAbsent()) root_->transform = transform;
    if (!group.IsAbsent()) root_->group = group;
    root_->parent = parent;
    root_->Mount(parentObject);
    for (auto& effect : std::vector(onMounted_)) effect();
}

void CompositeWidget::Unmount() {
    for (auto& effect : std::vector(onUnmount_)) effect();
    onMounted_.resize(mountedBefore_);
    onUnmount_.resize(unmountBefore_);
    if (auto purge = std::exchange(purge_, nullptr)) purge();
    RenewLifetime();
    if (root_) root_->Unmount();  // stays for whoever still lays it out while it goes
}

void CompositeWidget::UpdateChildren(Widgets changed) {
    if (childrenContainer) childrenContainer->UpdateChildren(std::move(changed));
}

void CompositeWidget::AppendChild(Handle<Widget> child) {
    if (childrenContainer) childrenContainer->AppendChild(std::move(child));
}

}  // namespace Vantrel::UI
