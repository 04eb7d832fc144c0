// Containers that line their children up: Rows from top to bottom, Cols from left to right, TagCols for short items. They
// measure themselves from what they hold. Children that fill share the free space; without any, the block of children is
// placed as a whole.
#pragma once
#include "UI/MeasuringWidget.h"

namespace Vantrel::UI {

enum class Alignment { Start, Center, End };  // Start is the left or the top

namespace Common {

class Stack : public MeasuringWidget {
public:
    PROPERTY(float, gap, Gap)
    // Where the children lie along the stack, and across it.
    PROPERTY(Alignment, main, Main, Alignment::Center)
    PROPERTY(Alignment, cross, Cross, Alignment::Center)

protected:
    explicit Stack(bool isVertical) : isVertical_(isVertical) {}
    void Arrange() override;
    float measured_ = 0;  // the length that the last layout came to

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

// One line of items, each as high as the line. Items that do not fit begin at the left.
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
