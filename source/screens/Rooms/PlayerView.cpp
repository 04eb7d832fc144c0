#include "Rooms/PlayerView.h"

#include "Browsing/ItemViews.h"
#include "Canvas/CanvasSystem.h"
#include "UI/Common/Avatars.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routes {

using namespace UI::Common;

std::vector<Handle<UI::Widget>> PlayerView::MakeParts(
    std::vector<Handle<UI::Widget>> badges, float right, const CancellationToken& token) const {
    std::vector<Handle<UI::Widget>> parts;
    if (profile && !isHidden) {
        auto get = [look = profile->bannerType](CancellationToken run) {
            return GetThemeBanner(ThemeImage::MultiplayerBanner, look, run);
        };
        parts.push_back(New<Mask>()->Children({MakeRowBanner(get, {}, token)}));  // some rows are narrower than the banner
        parts.push_back(New<UserAvatar>()->Profile(profile)->Token(token)->Maskable(true)->Transform({0, 0}, {0, 1}, {10, 10}, {50, -10}));
    }
    badges.insert(badges.begin(), New<TxtH>()->Text(Name())->Shrinks(true)->Alignment(Text::Anchor::MiddleLeft)->Maskable(true));
    parts.push_back(New<Cols>()->Main(UI::Alignment::Start)->Gap(20)->Margin(isHidden ? 15 : 65, 0, right, 0)->Children(badges));
    return parts;
}

Dep<bool> HasNarrowRows() {
    return Computed(Canvas::CanvasSystem::Size(), [](Vector2 canvas) { return canvas.x < 760; });
}

Handle<UI::Widget> MakeBadge(const Dep<Handle<Draw::Texture>>& icon) {
    return New<Img>()->Texture(icon)->Maskable(true)->Width(20)->Height(20);
}

}  // namespace Vantrel::Routes
