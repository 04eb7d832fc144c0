// A list of any length that has widgets only for the rows on the screen. It reports its whole length, so a scroll view
// around it scrolls over all of it.
#pragma once
#include <map>

#include "UI/NativeWidget.h"

namespace Vantrel::UI::Common {

class ListV : public NativeWidget {
public:
    ListV() { height = Size::Preferred; }
    using MakeItem = std::function<Handle<Widget>(int)>;
    PROPERTY(float, itemHeight, ItemHeight)
    PROPERTY(Dep<int>, count, Count)
    PROPERTY(MakeItem, createItem, CreateItem)

    float GetPreferredHeight(float) override { return Top(count.Value()) - Gap; }
    void Layout() override;
    void Cull() override;

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create("ListV"); }
    void Bind() override;
    void Unbind() override;

private:
    static constexpr float Gap = 20;
    float Top(int row) const { return (itemHeight + Gap) * static_cast<float>(row); }

    std::map<int, Handle<Widget>> items_;  // the rows in view
};

}  // namespace Vantrel::UI::Common
