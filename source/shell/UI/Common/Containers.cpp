#include "UI/Common/Containers.h"

namespace Vantrel::UI::Common {

static void LayOut(const Widgets& children) {
    for (auto& child : Widgets(children)) child->Layout();
}

Vector2 Grd::PlaceChildren() {
    if (children.IsNull() || children.IsEmpty()) return {};
    Vector2 ownSize = GetObject().Size();
    int count = children.Size(), columns = count;
    auto widthOf = [&](int n) { return (cellWidth + gap) * static_cast<float>(n) - gap; };
    for (int rows = 2; columns > 1 && widthOf(columns) > ownSize.x; ++rows) columns = (count + rows - 1) / rows;

    int rows = (count + columns - 1) / columns;
    Vector2 size{widthOf(columns), (cellHeight + gap) * static_cast<float>(rows) - gap};
    Vector2 corner = (ownSize - size) / 2;
    for (int i = 0; i < count; ++i) {
        Vector2 cell{corner.x + (cellWidth + gap) * static_cast<float>(i % columns),
            corner.y + (cellHeight + gap) * static_cast<float>(rows - 1 - i / columns)};
        const Vector4& space = children[i]->margin;
        children[i]->SetTransform({0, 0}, {0, 0}, {cell.x + space.x, cell.y + space.w},
            {cell.x + cellWidth - space.z, cell.y + cellHeight - space.y});
    }
    return size;
}

void Grd::Arrange() {
    Vector2 size = PlaceChildren();
    if (std::exchange(measured_, size) != size) ReportPreferredSize();
    if (!children.IsNull()) LayOut(children);
}

void WrapContainer::Arrange() {
    if (children.IsNull() || children.IsEmpty()) return;
    float room = GetObject().Size().x;
    float x = 0, top = 0;
    for (auto& child : Widgets(children)) {
        float itemWidth = child->width == Size::Preferred ? child->GetPreferredWidth(itemHeight) : child->width;
        itemWidth = std::min(itemWidth, room);
        if (x != 0 && x + itemWidth > room) {
            top += itemHeight + gap;
            x = 0;
        }
        child->SetTransform({0, 1}, {0, 1}, {x, -top - itemHeight}, {x + itemWidth, -top});
        x += itemWidth + gap;
    }
    SetMeasure(measured_, top + itemHeight);
    LayOut(children);
}

void Container::Layout() {
    NativeWidget::Layout();
    Measure(true);
}

void Container::Measure(bool reports) {
    Vector2 largest;
    if (!children.IsNull()) {
        Vector2 ownSize = GetObject().Size();
        auto limit = [](float asked, float given) {
            return asked == Size::Preferred ? Size::Full : asked == Size::Full ? given : asked;
        };
        float mostWidth = limit(width, ownSize.x), mostHeight = limit(height, ownSize.y);
        for (auto& child : Widgets(children)) {
            const Vector4& space = child->margin;  // left, top, right, bottom
            float roomAcross = mostWidth - space.x - space.z, roomDown = mostHeight - space.y - space.w;
            float w = child->width == Size::Preferred ? child->GetPreferredWidth(roomDown) : child->width;
            float h = child->height == Size::Preferred ? child->GetPreferredHeight(roomAcross) : child->height;
            largest.x = std::max(largest.x, space.x + (w == Size::Full ? 0 : w) + space.z);
            largest.y = std::max(largest.y, space.y + (h == Size::Full ? 0 : h) + space.w);
        }
    }
    if (std::exchange(measured_, largest) != largest && reports) ReportPreferredSize();
}

void SizeContainer::Bind() {
    auto follow = [this](const GetSize& get) {
        if (!get) return Dep<float>();
        Dep<float> size = get();
        Watch(size, [this] { ReportPreferredSize(); });
        return size;
    };
    width_ = follow(getWidth);
    height_ = follow(getHeight);
}

}  // namespace Vantrel::UI::Common
