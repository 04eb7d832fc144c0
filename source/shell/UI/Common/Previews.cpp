#include "UI/Common/Previews.h"

#include "Assets/Assets.h"
#include "UI/Common/Containers.h"
#include "Values/HtmlColor.h"

namespace Vantrel::UI::Common {

Handle<Widget> ColorsPreview::Setup() {
    auto show = [this](const Layer& layer) {
        auto color = Computed(layer.color, [](const String& text) { return HtmlColor::FromOrDefault(text); });
        return New<Img>()->Texture(layer.texture)->UV(uv)->Color(color);
    };
    return New<Div>()->Children({show(background), show(foreground)});
}

Handle<Widget> UIPreview::Setup() {
    auto group = Computed(alpha, [](float now) { return WidgetGroup{now, false, false}; });
    auto place = Computed(scale, [](float now) { return WidgetTransform{.scale = now}; });
    return New<Bg>()->Color(Theme::Button::Disabled)->Children({
        New<Img>()->Texture(Assets::Vantrel.Get())->Group(group)->Transform(place),
    });
}

}  // namespace Vantrel::UI::Common
