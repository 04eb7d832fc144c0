// Everything that can be pressed, in every look and state.
#include "Assets/Assets.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "gallery/Gallery.h"

namespace Vantrel::Gallery {

using namespace UI;
using namespace UI::Common;

static const Page states("buttons-states", [] {
    std::vector<Handle<Widget>> rows{New<Cols>()->Gap(20)->Height(40)->Children({
        New<Lbl>()->Text("Normal")->FontSize(24)->Width(240), New<Lbl>()->Text("Hovered")->FontSize(24)->Width(240),
        New<Lbl>()->Text("Pressed")->FontSize(24)->Width(240), New<Lbl>()->Text("Disabled")->FontSize(24)->Width(240),
    })};
    auto addRow = [&](const std::function<Handle<Widget>(bool enabled)>& make) {
        float height = make(true)->height;
        rows.push_back(New<Cols>()->Gap(20)->Height(height)->Children(
            {make(true), Hovered(make(true)), Pressed(make(true)), make(false)}));
    };
    for (auto [type, title] : {std::pair{BtnType::Normal, "Normal"}, {BtnType::Success, "Success"},
             {BtnType::Warning, "Warning"}, {BtnType::Transparent, "Transparent"}}) {
        addRow([=](bool enabled) { return New<LblBtn>()->Title(title)->Type(type)->Enabled(enabled); });
    }
    for (const char* title : {"Search Levels", "レベルを検索", "البحث عن المراحل"}) {
        addRow([=](bool enabled) { return New<ImgLblBtn>()->Icon(Assets::Search.Get())->Title(title)->Enabled(enabled); });
    }
    addRow([](bool enabled) {
        return New<ImgBtn>()->Icon(Assets::Share.Get())->Enabled(enabled)->Margin(90, 0);
    });
    return New<Rows>()->Gap(20)->Children(rows);
});

static const Page large("buttons-large", [] {
    return New<Rows>()->Gap(40)->Children({
        New<Cols>()->Gap(20)->Height(220)->Children({
            New<LargeBtn>()->Icon(Assets::Level.Get())->Title("Levels"),
            Hovered(New<LargeBtn>()->Icon(Assets::Playlist.Get())->Title("プレイリスト")->Count(3)),
            New<LargeBtn>()->Icon(Assets::Room.Get())->Title("غرف اللعب")->Count(128),
            New<AccountBtn>()->Title("Account"),
        }),
        New<Rows>()->Width(400)->Height(320)->Children({
            New<MenuBtn>()->Icon(Assets::Refresh.Get())->Title("Refresh"),
            Hovered(New<MenuBtn>()->Icon(Assets::Settings.Get())->Title("設定")),
            Pressed(New<MenuBtn>()->Icon(Assets::User.Get())->Title("الحساب")),
            New<MenuBtn>()->Icon(Assets::Link.Get())->Title("A title that is too long for the menu"),
        }),
    });
});

}  // namespace Vantrel::Gallery
