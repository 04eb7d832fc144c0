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
void SearchIn(const Section& section, const Clients::Queries& values, const SectionContext& context) {
    Routing::StepResult<ServerFormData> result;
    auto search = [=] { return SectionSearch({{section->search}, values, context.source}); };
    Routing::StepChain(context.router).Step(search, result).Complete([=] {
        context.router->Push(
            [=] { return ItemList({section->itemType, context.source, result.Value().values, Ref(0), context.onItem}); });
        context.router->Remove(result.Id());
    });
}

struct SectionAction {
    const Asset<Handle<Draw::Texture>>* icon;
    I18n::PlainText title;
    Action run;
};
std::vector<SectionAction> FindActions(const Section& section, const SectionContext& context) {
    std::vector<SectionAction> actions;
    if (!section->help.IsBlank()) {
        actions.push_back({&Assets::Question, I18n::Common.Help, [=] {
            UI::Popup::ShowHelp(context.router, [section] { return I18n::Text(section->help); });
        }});
    }
    auto values = Web::ReadQuery(section->searchValues.ViewOrEmpty());
    if (section->search) actions.push_back({&Assets::Search, I18n::Common.Search, [=] { SearchIn(section, values, context); }});
    if (!section->searchValues.IsNull()) {
        actions.push_back({&Assets::More, I18n::Common.More, [=] {
            context.router->Push([=] { return ItemList({section->itemType, context.source, values, Ref(0), context.onItem}); });
        }});
    }
    return actions;
}

}  // namespace

Routing::RouteSection ItemSection(const Section& section, const SectionContext& context) {
    ItemType kind = section->itemType;
    auto icon = Assets::GetIcon(section->icon);
    std::vector<Handle<UI::Widget>> children;
    if (!section->description.IsBlank()) {
        children.push_back(New<RichTxtV>()->Text(I18n::MultilineText(section->description))->Client(context.source)
            ->Router(context.router));
    }
    children.push_back(New<ListV>()->ItemHeight(ItemCard::GetHeight(kind))->Count(section->items.Size())->CreateItem([=](int index) {
        auto item = section->items[index];
        return New<ItemCard>(kind)->Item(item)->Client(context.source)->Token(context.token)->OnClick([=] {
            OpenItem(context.router, context.source, item, context.onItem);
        });
    }));
    auto actions = FindActions(section, context);
    if (!icon) icon = Assets::GetTexture(kind);
    if (actions.empty()) return {icon, I18n::Text(section->title), std::move(children)};

    std::vector<Handle<UI::Widget>> buttons;
    for (auto& action : actions) buttons.push_back(MakeButton(action.icon->Get(), action.title, action.run));
    children.push_back(New<Grd>()->Children(std::move(buttons)));
    auto titleButtons = [actions] {
        std::vector<Handle<UI::Widget>> all;
        for (auto& action : actions) all.push_back(New<ImgBtn>()->Icon(action.icon->Get())->OnClick(action.run));
        return UI::Widgets(std::move(all));
    };
    return {icon, I18n::Text(section->title), titleButtons, std::move(children)};
}

}  // namespace Vantrel::Routes
