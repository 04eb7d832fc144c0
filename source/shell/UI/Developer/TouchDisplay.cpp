#include "UI/Developer/TouchDisplay.h"

#include "Assets/Assets.h"
#include "Assets/Screen.h"
#include "Settings/Settings.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"

namespace Vantrel::UI::Developer {

static Vector2 ToAnchor(Vector2 pixel) {
    Rect area = Screen::SafeArea();
    return {(pixel.x - area.x) / area.width, (pixel.y - area.y) / area.height};
}

void TouchDisplay::Update(const Touch::Touch& touch) {
    Vector2 place{touch.x, touch.y}, motion{touch.dX, touch.dY};
    info_.Set({ToAnchor(place), ToAnchor(place - motion), std::hypot(motion.x, motion.y) / Screen::SafeArea().width / 2,
        std::atan2(motion.y, motion.x) * 57.29578f});
}

Handle<Widget> TouchDisplay::Setup() {
    const auto& visibility = Settings::UI::TouchVisibility;
    auto fade = [&](const Dep<Color>& color) {
        return Computed({color, visibility}, [=] { return color.Get().MultiplyAlpha(visibility.Get().alpha); });
    };
    auto light = fade(Theme::Text::Normal), dark = fade(Theme::Main::Surface);

    struct Place {
        Vector2 from, to;
        float rotation;
    };
    auto part = [&](Place (*find)(const Info&), Vector2 halfSize, const Dep<Color>& color, Assets::Texture texture) {
        auto place = Computed({info_, visibility}, [=, info = info_] {
            auto [from, to, rotation] = find(info.Get());
            Vector2 corner = halfSize * visibility.Get().scale;
            return WidgetTransform{from, to, corner * -1, corner, 1, rotation};
        });
        return Handle<Widget>(New<Common::Img>()->Texture(texture)->Color(color)->Transform(place));
    };
    auto trail = [](const Info& info) {
        Vector2 middle = (info.head + info.tail) / 2, half{info.length, 0};
        return Place{middle - half, middle + half, info.angle};
    };
    auto tail = [](const Info& info) { return Place{info.tail, info.tail, info.angle + 90}; };
    auto head = [](const Info& info) { return Place{info.head, info.head, info.angle - 90}; };
    auto ring = [](const Info& info) { return Place{info.head, info.head, 0}; };
    return New<Common::Div>()->Children({
        part(trail, {0, 6}, dark, nullptr),
        part(trail, {0, 4}, light, nullptr),
        part(tail, {6, 6}, dark, Assets::TouchTrail),
        part(tail, {4, 4}, light, Assets::TouchTrail),
        part(head, {6, 6}, dark, Assets::TouchTrail),
        part(head, {4, 4}, light, Assets::TouchTrail),
        part(ring, {40, 40}, dark, Assets::TouchRingBackground),
        part(ring, {40, 40}, light, Assets::TouchRingForeground),
    });
}

}  // namespace Vantrel::UI::Developer
