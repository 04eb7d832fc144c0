// Counts the live objects that screens are made of. If a screen leaks nothing, the counts after opening and closing it a
// second time are the same as after the first time.
#pragma once
#include "Reactivity/Cell.h"
#include "UI/Widget.h"
#include "draw/Texture.h"
#include "scene/Object.h"

namespace Vantrel {

struct LiveCounts {
    int widgets = UI::Widget::Live(), objects = Scene::Object::Live(), textures = Draw::Texture::Live();
    int values = Reactivity::CellBase::Live();
    bool operator==(const LiveCounts&) const = default;

    friend std::ostream& operator<<(std::ostream& out, const LiveCounts& counts) {
        return out << counts.widgets << " widgets, " << counts.objects << " objects, " << counts.textures << " textures, "
                   << counts.values << " values";
    }
};

}  // namespace Vantrel
