// The tree of all that is shown. An object has a place, components that show or do something, and children that are drawn
// over it in their order.
//
// - Parents own their children, and the scene owns the objects at its top. A Handle keeps an object's memory alive, but not
//   its place in the tree: if you hold one across frames, check Exists().
// - Places are computed on request from the parents' current places: nothing has to be marked or refreshed.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/Lifetime.h"
#include "scene/RectTransform.h"

namespace Vantrel::Scene {

class Canvas;
class Graphic;
class Group;
class Mask;
class Object;

// Copying a component copies its settings; a cloned object has a copy of each.
class Component {
public:
    Component() = default;
    Component(const Component&) {}
    Component& operator=(const Component&) = delete;
    virtual ~Component() = default;

    Object& GetObject() const { return *object_; }
    // A Handle on a component holds its object.
    void Hold();
    void Release();

private:
    friend Object;
    Object* object_ = nullptr;
};

class Object final : public Counted {
public:
    // A new object at the top of the scene, with a component of each kind.
    template <class... Components> static Handle<Object> Create(std::string name) {
        Handle<Object> object = CreateBare(std::move(name));
        (object->Add<Components>(), ...);
        return object;
    }
    // The first object at the top of the scene that has this name, or null.
    static Handle<Object> Find(std::string_view name);
    static void DestroyAll();
    static int Live() { return live_; }
    ~Object() override;

    const std::string& Name() const { return name_; }
    bool Exists() const { return exists_; }
    // Takes the object and all below it out of the tree at once; their memory goes with the last handle.
    void Destroy();

    // Makes this the parent's last child, or with null the last object at the scene's top. `rect` stays, so the object may
    // move on the screen.
    void SetParent(Object* parent);
    Object* Parent() const { return parent_; }
    const std::vector<Handle<Object>>& Children() const { return children_; }
    // A copy of the object and all below it, active, as the parent's last child.
    Handle<Object> CloneUnder(Object& parent) const;

    // An inactive object hides and silences everything below it; the flags of these objects stay as they are.
    bool IsActive() const { return isActive_; }
    void SetActive(bool isActive) { isActive_ = isActive; }
    bool IsActiveInScene() const;

    RectTransform rect;
    Placement Place() const;
    Vector2 Size() const { return Place().size; }

    template <std::derived_from<Component> T> T& Add() {
        auto made = std::make_unique<T>();
        T& component = *made;
        AddSlot({std::move(made), [](const Component& from) -> std::unique_ptr<Component> {
            return std::make_unique<T>(static_cast<const T&>(from));
        }});
        return component;
    }
    // The first component of the kind, or null.
    template <class T> T* Get() const {
        for (const Slot& slot : components_) {
            if (auto* component = dynamic_cast<T*>(slot.component.get())) return component;
        }
        return nullptr;
    }
    template <class T> std::vector<T*> GetAll() const {
        std::vector<T*> found;
        for (const Slot& slot : components_) {
            if (auto* component = dynamic_cast<T*>(slot.component.get())) found.push_back(component);
        }
        return found;
    }
    // Calls the function with every component of the kind, here and below, in the order of drawing.
    template <class T, std::invocable<T&> Function> void ForEach(Function&& function) const {
        for (const Slot& slot : components_) {
            if (auto* component = dynamic_cast<T*>(slot.component.get())) function(*component);
        }
        for (size_t i = 0; i < children_.size(); ++i) Handle<Object>(children_[i])->ForEach<T>(function);
    }

    // The components that drawing and hit tests ask for, or null.
    Canvas* GetCanvas() const { return canvas_; }
    Graphic* GetGraphic() const { return graphic_; }
    Group* GetGroup() const { return group_; }
    Mask* GetMask() const { return mask_; }

private:
    friend class BatchDestruction;
    struct Slot {
        std::unique_ptr<Component> component;
        std::unique_ptr<Component> (*copy)(const Component&);
    };

    explicit Object(std::string name) : name_(std::move(name)) { ++live_; }
    static Handle<Object> CreateBare(std::string name);
    void AddSlot(Slot slot);
    void LeaveParent();
    void EndExistence();

    static inline int live_ = 0;
    std::string name_;
    Object* parent_ = nullptr;
    std::vector<Handle<Object>> children_;
    std::vector<Slot> components_;
    Canvas* canvas_ = nullptr;
    Graphic* graphic_ = nullptr;
    Group* group_ = nullptr;
    Mask* mask_ = nullptr;
    bool isActive_ = true, exists_ = true;
    bool keepsDestroyed_ = false;  // while a BatchDestruction exists, destroyed children stay in children_
};

// For destroying many children of one parent: they are all removed from it together when this object ends. Removed one by
// one, each would move all siblings that follow it.
class BatchDestruction {
public:
    explicit BatchDestruction(Object& parent) : parent_(&parent) { parent.keepsDestroyed_ = true; }
    BatchDestruction(const BatchDestruction&) = delete;
    ~BatchDestruction();

private:
    Handle<Object> parent_;
};

inline void Component::Hold() { object_->Hold(); }
inline void Component::Release() { object_->Release(); }

}  // namespace Vantrel::Scene
