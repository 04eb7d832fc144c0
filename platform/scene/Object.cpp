#include "scene/Object.h"

#include "scene/Graphics.h"

namespace Vantrel::Scene {

[[clang::no_destroy]] static std::vector<Handle<Object>> topObjects;

Handle<Object> Object::CreateBare(std::string name) { return topObjects.emplace_back(new Object(std::move(name))); }

Handle<Object> Object::Find(std::string_view name) {
    auto found = std::ranges::find(topObjects, name, [](const Handle<Object>& object) { return object->Name(); });
    return found == topObjects.end() ? nullptr : *found;
}

void Object::DestroyAll() {
    while (!topObjects.empty()) Handle<Object>(topObjects.back())->Destroy();
}

Object::~Object() {
    --live_;
    for (const Handle<Object>& child : children_) child->parent_ = nullptr;  // somebody may still hold one
}

void Object::Destroy() {
    if (!exists_) return;
    EndExistence();
    if (parent_ && parent_->keepsDestroyed_) return;
    LeaveParent();
    parent_ = nullptr;
}

BatchDestruction::~BatchDestruction() {
    parent_->keepsDestroyed_ = false;
    std::erase_if(parent_->children_, [](const Handle<Object>& child) {
        if (!child->exists_) child->parent_ = nullptr;
        return !child->exists_;
    });
}

void Object::EndExistence() {
    exists_ = false;
    for (const Handle<Object>& child : children_) child->EndExistence();
}

void Object::LeaveParent() {
    auto& siblings = parent_ ? parent_->children_ : topObjects;
    auto place = std::ranges::find(siblings, this, &Handle<Object>::Get);
    Handle<Object> leaving = std::move(*place);
    siblings.erase(place);
}

void Object::SetParent(Object* parent) {
    if (!exists_) return;
    for (Object* above = parent; above; above = above->parent_) {
        if (above == this) throw Error("An object cannot lie below itself: " + name_);
    }
    Handle<Object> self(this);
    LeaveParent();
    parent_ = parent;
    (parent ? parent->children_ : topObjects).push_back(std::move(self));
}

Handle<Object> Object::CloneUnder(Object& parent) const {
    Handle<Object> clone = parent.children_.emplace_back(new Object(name_));
    clone->parent_ = &parent;
    clone->exists_ = parent.exists_;
    clone->rect = rect;
    for (const Slot& slot : components_) clone->AddSlot({slot.copy(*slot.component), slot.copy});
    for (size_t i = 0; i < children_.size(); ++i) {
        const Object& child = *children_[i];
        child.CloneUnder(*clone)->SetActive(child.isActive_);
    }
    return clone;
}

bool Object::IsActiveInScene() const {
    for (const Object* object = this; object; object = object->parent_) {
        if (!object->isActive_ || !object->exists_) return false;
    }
    return true;
}

Placement Object::Place() const {
    if (canvas_) return canvas_->Place();
    return (parent_ ? parent_->Place() : Placement{}).PlaceChild(rect);
}

void Object::AddSlot(Slot slot) {
    Component* component = slot.component.get();
    component->object_ = this;
    if (auto* canvas = dynamic_cast<Canvas*>(component)) canvas_ = canvas;
    if (auto* graphic = dynamic_cast<Graphic*>(component)) graphic_ = graphic;
    if (auto* group = dynamic_cast<Group*>(component)) group_ = group;
    if (auto* mask = dynamic_cast<Mask*>(component)) mask_ = mask;
    components_.push_back(std::move(slot));
}

}  // namespace Vantrel::Scene
