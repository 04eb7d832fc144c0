// Containers that line up their children: Rows from top to bottom, Cols from left to right, TagCols for short items. Their
// measure is the length of their content. Children of size Full share the free space; if there are none, the block of
// children is aligned as a whole.
#pragma once
#include "UI/MeasuringWidget.h"

namespace Vantrel::UI {

enum class Alignment { Start, Center, End };  // Start is the left or the top

namespace Common {

class Stack : public MeasuringWidget {
public:
    PROPERTY(float, gap, Gap)
    // The alignment of the children along the stack, and across it.
    PROPERTY(Alignment, main, Main, Alignment::Center)
    PROPERTY(Alignment, cross, Cross, Alignment::Center)

protected:
    explicit Stack(bool isVertical) : isVertical_(isVertical) {}
    void Arrange() override;
    float measured_ = 0;  // the length of the content in the latest layout

private:
    bool isVertical_;
};

class Rows : public Stack {
public:
    Rows() : Stack(true) {}
    float GetPreferredHeight(float) override { return measured_; }

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create("Rows"); }
};

class Cols : public Stack {
public:
    Cols() : Stack(false) {}
    float GetPreferredWidth(float) override { return measured_; }

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create("Cols"); }
};

// One line of items, each as high as the line. If they do not all fit, they begin at the left.
class TagCols : public MeasuringWidget {
public:
    PROPERTY(Alignment, main, Main)

    float GetPreferredWidth(float) override { return measured_; }

protected:
    void Arrange() override;
    Handle<Scene::Object> Build() override { return Scene::Object::Create("TagCols"); }

private:
    float measured_ = 0;
};

}  // namespace Common
}  // namespace Vantrel::UI
