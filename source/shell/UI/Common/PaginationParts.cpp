#include "UI/Common/PaginationParts.h"

#include "Assets/Assets.h"
#include "I18n/Common.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::UI::Common {

static float Center(Vector2 view) { return (view.x + view.y) / 2; }

Handle<Widget> PaginationContainerV::Setup() {
    auto isFocused = Computed(view, [this](Vector2 seen) { return range.x <= Center(seen) && Center(seen) <= range.y; });
    auto alpha = Tween(Computed(isFocused, [](bool focused) { return focused ? 1.0f : 0.5f; }));
    WatchAndTrigger(isFocused, [this](bool focused) {
        if (focused) onFocus();
    });
    return New<Div>()->Children(children)->Group(Computed(alpha, [](float a) { return WidgetGroup{.alpha = a}; }));
}

Handle<Widget> SeparatorV::Setup() {
    auto namesNext = Computed(view, [this](Vector2 seen) {
        return type == SeparatorType::Next || (type == SeparatorType::Both && Center(seen) > position + height / 2);
    });
    auto number = Computed(namesNext, [this](bool next) { return ToText(next ? page + 1 : page); });
    auto icon = Computed(namesNext, [](bool next) { return (next ? Assets::AngleDown : Assets::AngleUp).Get(); });
    const auto& color = Theme::Text::Disabled;
    auto arrow = [&] { return New<Img>()->Texture(icon)->Color(color)->Width(40); };
    auto bar = [&] { return New<Bg>()->Color(color)->Height(5); };
    return New<Cols>()->Gap(20)->Children({arrow(), bar(), New<TxtH>()->Text(number)->Color(color), bar(), arrow()});
}

Handle<Widget> PullToLoadV::Setup() {
    return New<Div>()->Children({
        New<Cols>()->Gap(20)->Margin(0, 20)->ShownWhile(isLoading)->Children({
            New<Loading>()->Width(40),
            New<TxtH>()->Text(I18n::Common.Loading),
        }),
        MakeHint()->Margin(0, 20)->ShownWhile(Computed(isLoading, std::logical_not())),
    });
}

Handle<Widget> PullToLoadV::MakeHint() const {
    const auto& color = Theme::Text::Disabled;
    if (type == PullToLoadType::None) return New<Lbl>()->Text(I18n::Common.PullToLoad.None)->Color(color);
    const auto& icon = type == PullToLoadType::Down ? Assets::ArrowDown : Assets::ArrowUp;
    auto arrow = [&] { return New<Img>()->Texture(icon.Get())->Color(color)->Width(40); };
    return New<Cols>()->Gap(20)->Children({arrow(), New<Lbl>()->Text(I18n::Common.PullToLoad.More)->Color(color), arrow()});
}

}  // namespace Vantrel::UI::Common
