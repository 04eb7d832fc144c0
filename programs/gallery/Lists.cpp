// Lists that load while they are scrolled, texts with links, sections of a screen, and the notice of success.
#include "Assets/Assets.h"
#include "Core/PostItem.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Images.h"
#include "UI/Common/Notifications.h"
#include "UI/Common/PaginationV.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Scroll.h"
#include "UI/Common/Sections/Section.h"
#include "UI/Common/Texts.h"
#include "base/Frame.h"
#include "gallery/Gallery.h"

namespace Vantrel::Gallery {

using namespace UI;
using namespace UI::Common;
using Sections::Section;
using Text::Anchor;

namespace {

PaginationV::Items MakeItems(int page) {
    std::vector<PaginationV::Item> items;
    for (int i = 1; i <= 5; ++i) {
        Core::PostItem item;
        item.title = Format("Item {0} of page {1}", i, page + 1);
        items.push_back(item);
    }
    return items;
}

Handle<Widget> MakeCard(const PaginationV::Item& item) {
    return New<Div>()->Children({
        New<Bg>()->Color(Theme::Main::OverlaySurface),
        New<Cols>()->Gap(20)->Children({
            New<Img>()->Texture(Assets::Post.Get())->Width(80)->Height(80)->Margin(20, 0, 0, 0),
            New<Lbl>()->Text(item->Title())->Alignment(Anchor::MiddleLeft),
        }),
    });
}

Task<> AddLater(PaginationV* list, int page, bool isPrevious) {
    co_await Frame::Delay(1);
    if (isPrevious) list->AddPreviousPage(MakeItems(page));
    else list->AddNextPage(MakeItems(page));
}

// A list of six pages that opens at the given one, scrolled to the offset.
Handle<Widget> MakeList(int page, float offset) {
    auto scroll = New<ScrollV>();
    auto list = New<PaginationV>(page, std::vector{MakeItems(page)})->View(scroll->VisibleBand())->CurrentPage(Ref(page))->PageCount(6)
        ->ItemHeight(160)->CreateItemWidget(MakeCard)->Margin(20, 0);
    list->OnLoad([list = list.Get()](int wanted, bool isPrevious) { return AddLater(list, wanted, isPrevious); });
    list->OnShift([scroll = scroll.Get()](float height) { scroll->Shift(height); });
    scroll->SetOffset(offset);
    return scroll->Children({list});
}

}  // namespace

static const Page paged("lists-paged", [] {
    return New<Cols>()->Gap(40)->Children({MakeList(0, 80), MakeList(3, 0), MakeList(5, 780)});
});

static const Page texts("lists-texts", [] {
    auto text = [](const char* written, Anchor alignment = {}) {
        return New<RichTxtV>()->Text(written)->FontSize(28)->Alignment(alignment);
    };
    auto buttons = [] {
        return Widgets{New<ImgBtn>()->Icon(Assets::Share.Get()), New<ImgBtn>()->Icon(Assets::Search.Get())};
    };
    return New<Cols>()->Children({
        New<Rows>()->Main(Alignment::Start)->Gap(40)->Margin(40)->Children({
            text("See https://levels.example/new, or write to us (http://forum.example/t/42?page=3). A long one is broken "
                 "where it must be: https://levels.example/playlists/songs-for-a-very-long-evening/of-this-year"),
            text("吾輩は猫である。https://neko.example/ 名前はまだ無い。"),
            text("يمكنكم زيارة https://levels.example/ar لمعرفة المزيد.", Anchor::UpperRight),
        }),
        New<Rows>()->Main(Alignment::Start)->Gap(40)->Margin(40)->Children({
            New<Section>()->Title("A section")->Children({text("Its content lies below its title.")}),
            New<Section>()->Title("With buttons", buttons)->Children({text("They stand in the row of its title.")}),
        }),
    });
});

static const Page success("notice-success", [] {
    auto make = [] { return New<SuccessNotification>()->Title([] { return "Level Link Copied"; }); };
    return New<Rows>()->Gap(40)->Children({
        make()->Height(100),
        New<LblBtn>()->Title("Show it")->OnClick([=] { return make()->Show(); }),
    });
});

}  // namespace Vantrel::Gallery
