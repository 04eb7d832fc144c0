// A section that a source has put together: a title, a few items, and ways to more of them.
#include "Assets/Assets.h"
#include "Browsing/Browsing.h"
#include "Browsing/ItemViews.h"
#include "Details/Details.h"
#include "I18n/Common.h"
#include "Internationalization/TextKeys.h"
#include "UI/Common/Containers.h"
#include "UI/Common/ListV.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Popup/PopupExtensions.h"
#include "web/Uri.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Section = Shared<Core::Server::ServerItemSection>;

// Replaces the form by the list, so that going back from the list skips the form.
void SearchIn(const Section& section, const Clients::Queries& values, const Surroundings& around) {
    Routing::StepResult<ServerFormData> result;
    auto search = [=] { return SectionSearch({{section->search}, values, around.source}); };
    Routing::StepChain(around.router).Step(search, result).Complete([=] {
        around.router->Push([=] { return ItemList({section->itemType, around.source, result.Value().values, Ref(0), around.onItem}); });
        around.router->Remove(result.Id());
    });
}

struct Way {
    const Asset<Handle<Draw::Texture>>* icon;
    I18n::PlainText title;
    Action follow;
};
std::vector<Way> FindWays(const Section& section, const Surroundings& around) {
    std::vector<Way> ways;
    if (!section->help.IsBlank()) {
        ways.push_back({&Assets::Question, I18n::Common.Help, [=] {
            UI::Popup::ShowHelp(around.router, [section] { return I18n::Text(section->help); });
        }});
    }
    auto values = Web::ReadQuery(section->searchValues.ViewOrEmpty());
    if (section->search) ways.push_back({&Assets::Search, I18n::Common.Search, [=] { SearchIn(section, values, around); }});
    if (!section->searchValues.IsNull()) {
        ways.push_back({&Assets::More, I18n::Common.More, [=] {
            around.router->Push([=] { return ItemList({section->itemType, around.source, values, Ref(0), around.onItem}); });
        }});
    }
    return ways;
}

}  // namespace

Routing::RouteSection ItemSection(const Section& section, const Surroundings& around) {
    ItemType kind = section->itemType;
    auto icon = Assets::GetIcon(section->icon);
    std::vector<Handle<UI::Widget>> children;
    if (!section->description.IsBlank()) {
        children.push_back(New<RichTxtV>()->Text(I18n::MultilineText(section->description))->Client(around.source)->Router(around.router));
    }
    children.push_back(New<ListV>()->ItemHeight(ItemCard::GetHeight(kind))->Count(section->items.Size())->CreateItem([=](int index) {
        auto item = section->items[index];
        return New<ItemCard>(kind)->Item(item)->Client(around.source)->Token(around.token)->OnClick([=] {
            OpenItem(around.router, around.source, item, around.onItem);
        });
    }));
    auto ways = FindWays(section, around);
    if (!icon) icon = Assets::GetTexture(kind);
    if (ways.empty()) return {icon, I18n::Text(section->title), std::move(children)};

    std::vector<Handle<UI::Widget>> buttons;
    for (auto& way : ways) buttons.push_back(MakeButton(way.icon->Get(), way.title, way.follow));
    children.push_back(New<Grd>()->Children(std::move(buttons)));
    auto titleButtons = [ways] {
        std::vector<Handle<UI::Widget>> all;
        for (auto& way : ways) all.push_back(New<ImgBtn>()->Icon(way.icon->Get())->OnClick(way.follow));
        return UI::Widgets(std::move(all));
    };
    return {icon, I18n::Text(section->title), titleButtons, std::move(children)};
}

}  // namespace Vantrel::Routes
