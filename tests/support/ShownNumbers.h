// The numbers on the display of a run. They are made of pictures of digits, so Device::Texts does not find them.
#pragma once
#include "Assets/Assets.h"
#include "support/Device.h"

namespace Vantrel::Tests {

struct ShownNumber {
    std::string text;
    Rect place;
};

// The visible numbers within an object, by default all, in the order in which they are drawn.
inline std::vector<ShownNumber> FindNumbers(const Scene::Object& shown = *Scene::Object::Find("Canvas")) {
    std::vector<ShownNumber> numbers;
    ForEachVisible(shown, [&](Scene::Graphic& graphic) {
        auto* image = dynamic_cast<Scene::RawImage*>(&graphic);
        if (!image) return;
        if (image->texture != Assets::NormalForeground.Get() && image->texture != Assets::BoldForeground.Get()) return;
        Rect place = image->GetObject().Place().Bounds();
        if (place.width == 0) return;
        // The picture has two rows of ten glyphs.
        char glyph = "0123456789.%+-:"[std::lround(image->uv.x * 10) + (image->uv.y > 0 ? 0 : 10)];
        // The glyphs of a number follow each other from the right to the left.
        bool isNext = !numbers.empty() && std::abs(numbers.back().place.x - place.Max().x) < 1
            && std::abs(numbers.back().place.y - place.y) < 1;
        if (!isNext) numbers.push_back({"", Rect{place.Max().x, place.y, 0, place.height}});
        auto& [text, whole] = numbers.back();
        text.insert(text.begin(), glyph);
        whole.x -= place.width;
        whole.width += place.width;
    });
    return numbers;
}

}  // namespace Vantrel::Tests
