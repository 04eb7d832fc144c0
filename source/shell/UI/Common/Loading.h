// Placeholders for content: Loading is a ring of squares for the time that something loads; Lazy mounts its content only
// when it becomes visible.
#pragma once
#include "UI/NativeWidget.h"

namespace Vantrel::UI::Common {

class Loading : public NativeWidget {
public:
    PROPERTY(bool, maskable, Maskable)

protected:
    Handle<Scene::Object> Build() override;
    void Bind() override;
};

// Mounts its child when it first comes onto the screen: the pictures of a long list are loaded only as they are seen.
class Lazy : public NativeWidget {
public:
    PROPERTY(Handle<Widget>, child, Child)

    void Layout() override;
    void Cull() override;

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create("Lazy"); }
    void Unbind() override;

private:
    bool hasActivated_ = false;
};

}  // namespace Vantrel::UI::Common
