#include "UI/NativeWidget.h"

#include <typeindex>
#include <unordered_map>

#include "Extensions/ArrayExtensions.h"
#include "UI/LayoutPause.h"
#include "base/Try.h"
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
    FollowChildren();
    object_ = built->CloneUnder(parentObject);
    try {
        Show();
    } catch (...) {
        Unmount();
        throw;
    }
}

void NativeWidget::Show() {
    BuildWithin([&] {
        if (!transform.IsAbsent()) {
            transform.Get().Apply(object_->rect);
            transform.Hook([this] {
                transform.Get().Apply(object_->rect);
                Cull();
            });
        }
        if (auto faded = FadeGroup(group); !faded.IsAbsent()) {
            WatchAndTrigger(faded, [&applied = object_->Add<Scene::Group>()](const WidgetGroup& now) { now.Apply(applied); });
        }
    });
    MountChildren();
    BuildWithin([&] { Bind(); });
}

void NativeWidget::Unmount() {
    if (!IsMounted()) return;
    RenewLifetime();
    Unbind();
    UnmountChildren();
    object_->Destroy();
}

// Mounting a child may run code that replaces this widget's children or appends to them.
void NativeWidget::MountChildren() {
    struct Mounting {
        bool& flag;
        ~Mounting() { flag = false; }
    } mounting{isMountingChildren_ = true};
    for (int next = 0; !children.IsNull() && next < children.Size(); ++next) {
        Handle<Widget> child = children[next];
        child->parent = this;
        child->Mount(GetChildrenContainer());
        if (!replacement_) continue;
        UnmountChildren();
        children = *std::exchange(replacement_, std::nullopt);
        next = -1;
    }
}

void NativeWidget::UnmountChildren() {
    if (children.IsNull()) return;
    Scene::BatchDestruction batch(GetChildrenContainer());
    for (auto& child : Widgets(children)) child->Unmount();
}

void NativeWidget::MountLate(Widget& widget) {
    Try([&] {
        widget.Mount(GetObject());
        widget.Layout();
        widget.Cull();
    });
}

// Iterates over a copy, since visiting one child may remove others, or even this widget.
void NativeWidget::ForEachChild(void (*visit)(Widget& child)) {
    if (children.IsNull()) return;
    for (auto& child : Widgets(children)) {
        if (child->IsMounted()) visit(*child);
    }
}

void NativeWidget::Layout() {
    ForEachChild([](Widget& child) {
        const Vector4& space = child.margin;
        child.SetTransform({0, 0}, {1, 1}, {space.x, space.w}, {-space.z, -space.y});
    });
    ForEachChild([](Widget& child) { child.Layout(); });
}

bool NativeWidget::IsOnScreen() const {
    Rect box = object_->Place().Bounds();
    return box.x < Display::Width() && box.Max().x > 0 && box.y < Display::Height() && box.Max().y > 0;
}

void NativeWidget::Cull() {
    bool isOnScreen = IsOnScreen();
    object_->SetActive(isOnScreen);
    if (isOnScreen && !isMountingChildren_) ForEachChild([](Widget& child) { child.Cull(); });
}

void NativeWidget::SetTransform(Vector2 anchorMin, Vector2 anchorMax, Vector2 offsetMin, Vector2 offsetMax) {
    if (!transform.IsAbsent()) return;
    object_->rect.anchorMin = anchorMin;
    object_->rect.anchorMax = anchorMax;
    object_->rect.SetOffsets(offsetMin, offsetMax);
}

void NativeWidget::Refresh() {
    if (LayoutPause::Delays(*this)) return;
    Layout();
    Cull();
}

void NativeWidget::UpdateChildren(const Widgets& changed) {
    if (isMountingChildren_) {
        replacement_ = WithoutNulls(changed);
        return;
    }
    if (IsMounted()) UnmountChildren();
    children = WithoutNulls(changed);
    if (!IsMounted()) return;
    try {
        MountChildren();
    } catch (...) {
        UnmountChildren();
        children = Widgets(std::vector<Handle<Widget>>());
        throw;
    }
    Refresh();
}

void NativeWidget::AppendChild(Handle<Widget> child) {
    if (!child) return;
    bool mountsNow = IsMounted() && !isMountingChildren_;
    if (mountsNow) {
        child->parent = this;
        child->Mount(GetChildrenContainer());
    }
    Widgets& all = replacement_ ? *replacement_ : children;
    all = all.IsNull() ? Widgets{child} : Extensions::Push(all, child);
    if (mountsNow) Refresh();
}

}  // namespace Vantrel::UI
