// One cell of the glow behind the menus (Canvas/GlowSystem.h).
#pragma once
#include "UI/NativeWidget.h"

namespace Vantrel::UI {

class Glow : public NativeWidget {
public:
    // From 0 (invisible) to 1. A faint cell is also a little smaller.
    void Set(float value);
    Layer GetLayer() const override { return Layer::Glow; }

protected:
    Handle<Scene::Object> Build() override;
};

}  // namespace Vantrel::UI
