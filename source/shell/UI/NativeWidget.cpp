#include "UI/NativeWidget.h"

#include <typeindex>
#include <unordered_map>

#include "loop/Display.h"

namespace Vantrel::UI {

namespace {
struct Cache {
    Handle<Scene::Object> object;
    std::unordered_map<std::type_index, Handle<Scene::Object>> templates;
};
[[clang::no_destroy]] Cache cache;
}  // namespace

void UISystem::Initialize() {
    cache = {Scene::Object::Create("UI Cache"), {}};
    cache.object->SetActive(false);
}

void NativeWidget::Mount(Scene::Object& parentObject) {
    auto& built = cache.templates[typeid(*this)];
    if (!built || !built->Exists()) {
        built = Build();
        built->SetParent(cache.object.Get());
    }
    object_ = built->CloneUnder(parentObject);
    BuildWithin([&] {
        if (!transform.IsAbsent()) {
            transform.Get().Apply(object_->rect);
            transform.Hook([this] {
                transform.Get().Apply(object_->rect);
                Cull();
            });
        }
        if (!group.IsAbsent()) {
            auto& applied = object_->Add<Scene::Group>();
            group.Get().Apply(applied);
            group.Hook([this, &applied] { group.Get().Apply(applied); });
        }
    });
    MountChildren();
    BuildWithin([&] { Bind(); });
}

void NativeWidget::Unmount() {
    if (!object_) return;  // an error has ended the mounting before it
    RenewLifetime();
    Unbind();
    UnmountChildren();
    object_->Destroy();
}

void NativeWidget::MountChildren() {
    if (children.IsNull()) return;
    isMountingChildren_ = true;
    for (auto& child : Widgets(children)) {
        child->parent = this;
        child->Mount(GetChildrenContainer());
    }
    isMountingChildren_ = false;
}

void NativeWidget::UnmountChildren() {
    if (children.IsNull()) return;
    for (auto& child : Widgets(children)) child->Unmount();
}

void NativeWidget::Layout() {
    if (children.IsNull()) return;
    Widgets laidOut = children;
    for (auto& child : laidOut) {
        const Vector4& space = child->margin;
        child->SetTransform({0, 0}, {1, 1}, {space.x, space.w}, {-space.z, -space.y});
    }
    for (auto& child : laidOut) child->Layout();
}

bool NativeWidget::IsOnScreen() const {
    Rect box = object_->Place().Bounds();
    return box.x < Display::Width() && box.Max().x > 0 && box.y < Display::Height() && box.Max().y > 0;
}

void NativeWidget::Cull() {
    bool isOnScreen = IsOnScreen();
    object_->SetActive(isOnScreen);
    if (!isOnScreen || children.IsNull()) return;
    for (auto& child : Widgets(children)) child->Cull();
}

void NativeWidget::SetTransform(Vector2 anchorMin, Vector2 anchorMax, Vector2 offsetMin, Vector2 offsetMax) {
    if (!transform.IsAbsent()) return;
    object_->rect.anchorMin = anchorMin;
    object_->rect.anchorMax = anchorMax;
    object_->rect.SetOffsets(offsetMin, offsetMax);
}

void NativeWidget::Refresh() {
    Layout();
    Cull();
}

void NativeWidget::UpdateChildren(Widgets changed) {
    if (!IsMounted()) {
        children = std::move(changed);
        return;
    }
    UnmountChildren();
    children = std::move(changed);
    MountChildren();
    Refresh();
}

void NativeWidget::AppendChild(Handle<Widget> child) {
    std::vector<Handle<Widget>> all;
    if (!children.IsNull()) all = children.Items();
    all.push_back(child);
    children = std::move(all);
    if (!IsMounted()) return;
    child->parent = this;
    child->Mount(GetChildrenContainer());
    Refresh();
}

}  // namespace Vantrel::UI
