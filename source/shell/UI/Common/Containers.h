// The plain containers: a grid of equal cells, items that flow into lines, a box around its largest child, one that follows
// given sizes, and one that only stretches its children. Mask also clips them.
#pragma once
#include "UI/MeasuringWidget.h"

namespace Vantrel::UI::Common {

// As many columns as fit; the block of cells is centred.
class Grd : public MeasuringWidget {
public:
    Grd() { height = Size::Preferred; }
    PROPERTY(float, cellWidth, CellWidth, 240)
    PROPERTY(float, cellHeight, CellHeight, 60)
    PROPERTY(float, gap, Gap, 20)

    float GetPreferredWidth(float) override { return measured_.x; }
    float GetPreferredHeight(float) override { return measured_.y; }

protected:
    void Arrange() override;
    Handle<Scene::Object> Build() override { return Scene::Object::Create("Grid"); }

private:
    Vector2 PlaceChildren();
    Vector2 measured_;
};

// Items of one height, side by side, in as many lines as they need.
class WrapContainer : public MeasuringWidget {
public:
    WrapContainer() { height = Size::Preferred; }
    PROPERTY(float, gap, Gap, 20)
    PROPERTY(float, itemHeight, ItemHeight, 60)

    float GetPreferredHeight(float) override { return measured_; }

protected:
    void Arrange() override;
    Handle<Scene::Object> Build() override { return Scene::Object::Create("WrapContainer"); }

private:
    float measured_ = 0;
};

// Stretches its children, and asks for the room that the largest one needs, including its margins.
class Container : public NativeWidget {
public:
    Container() { width = height = Size::Preferred; }

    void Layout() override;
    float GetPreferredWidth(float) override { return measured_.x; }
    float GetPreferredHeight(float) override { return measured_.y; }
    void OnChildrenPreferredSizeChanged() override {
        if (!IsMountingChildren()) Measure(true);
    }

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create("Container"); }
    void Bind() override { Measure(false); }

private:
    void Measure(bool reports);
    Vector2 measured_;
};

// Gets its preferred size from the given functions, which are called at each mount.
class SizeContainer : public NativeWidget {
public:
    SizeContainer() { width = height = Size::Preferred; }
    using GetSize = std::function<Dep<float>()>;
    PROPERTY(GetSize, getWidth, GetWidth)
    PROPERTY(GetSize, getHeight, GetHeight)

    float GetPreferredWidth(float) override { return width_.IsAbsent() ? Size::Full : width_.Value(); }
    float GetPreferredHeight(float) override { return height_.IsAbsent() ? Size::Full : height_.Value(); }

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create("SizeContainer"); }
    void Bind() override;

private:
    Dep<float> width_, height_;
};

class Div : public NativeWidget {
protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create("Div"); }
};

class Mask : public NativeWidget {
protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create<Scene::Mask>("Mask"); }
};

}  // namespace Vantrel::UI::Common
