// Screens that edit one value, each with a preview of it. They write every change straight into the cell that they are given,
// so there is nothing to confirm. Fields open most of them.
#pragma once
#include "Core/UI/Animation.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

template <class Text> struct Colors {
    Text foreground, background;  // HTML texts
};
// The edited colours, and the pictures for their preview.
struct EditedColors {
    Colors<Ref<String>> value;
    Colors<Dep<String>> defaultValue;
    using GetPicture = std::function<Dep<Handle<Draw::Texture>>()>;  // called when the editor opens
    GetPicture foregroundTexture, backgroundTexture;
    Rect uv{0, 0, 1, 1};  // the part of both that is shown
    Vector2 size;
};

Handle<Routing::Route> EditColors(Dep<String> title, EditedColors colors);
Handle<Routing::Route> EditTween(Dep<String> title, Ref<Core::UI::Tween> value, Core::UI::Tween defaultValue, bool isScale);
Handle<Routing::Route> EditVisibility(Dep<String> title, Ref<Core::UI::Visibility> value, Core::UI::Visibility defaultValue);
Handle<Routing::Route> EditAnimation(Dep<String> title, Ref<Core::UI::Animation> value, Core::UI::Animation defaultValue);

}  // namespace Vantrel::Routes
