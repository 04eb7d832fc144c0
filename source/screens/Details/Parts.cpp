#include "Details/Parts.h"

#include "AppData/Blacklist.h"
#include "AppData/ItemUtils.h"
#include "Assets/Assets.h"
#include "I18n/Common.h"
#include "I18n/Texts.h"
#include "Internationalization/TextKeys.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routes {

using namespace UI::Common;
namespace ItemUtils = AppData::ItemUtils;

WidgetList MakeWaiting(const Dep<String>& text) {
    return {New<Loading>()->Maskable(true)->Width(100)->Height(100), New<Lbl>()->Text(text)->Maskable(true)->Height(40)};
}
Handle<UI::Widget> MakeFailure() {
    return New<Img>()->Texture(Assets::XMark.Get())->Color(Theme::Text::Disabled)->Maskable(true)->Width(100)->Height(100);
}
Handle<UI::Widget> MakeMoreButton(Action showAll) {
    return MakeButton(Assets::More, I18n::Common.More, std::move(showAll));
}
Handle<UI::Widget> MakeNote(Dep<String> text) {
    return New<Lbl>()->Text(std::move(text))->Height(60)->Color(Theme::Text::Disabled)->Maskable(true);
}

Dep<String> TextUnless(const Dep<bool>& isBlacklisted, const String& text) {
    return Computed({isBlacklisted, I18n::Update()}, [=] { return isBlacklisted.Get() ? String("-") : I18n::TextValue(text); });
}

AuthorView ViewAuthor(std::function<const Core::IHasAuthor&()> get) {
    AuthorView view;
    auto hidden = view.isBlacklisted =
        Computed({AppData::Blacklist::Value(), I18n::Update()}, [get] { return ItemUtils::GetIsBlacklisted(get()); });
    view.name = TextUnless(hidden, ItemUtils::GetAuthorTitle(get()));
    view.handle = Computed({hidden, I18n::Update()}, [=] { return hidden.Get() ? String() : ItemUtils::GetHandle(get()); });
    view.tags = Computed(hidden, [get](bool isHidden) {
        auto user = get().AuthorUser();
        return isHidden || !user ? Array<Shared<Core::Tag>>() : user->tags;
    });
    return view;
}

// In a list without an end, the user can only choose among the pages that are loaded.
static void JumpToPage(const Pager& pager, const Handle<Routing::Router>& router, Routing::RouteId back) {
    Routing::StepResult<int> chosen;
    Routing::StepChain(router).Step([=] { return Routes::JumpToPage(pager.page, pager.count); }, chosen)
        .CompleteAndBackTo(back, [=] { pager.goTo(chosen.Value()); });
}

Handle<UI::Widget> MakePager(const Pager& pager, const Routing::Route& route) {
    auto arrow = [&](const Asset<Handle<Draw::Texture>>& icon, bool isEnabled, int page) {
        return New<ImgBtn>()->Icon(icon.Get())->Enabled(isEnabled)->OnClick([goTo = pager.goTo, page] { goTo(page); });
    };
    Dep<String> pageNumber = ToText(pager.page + 1);
    if (pager.hasEnd) {
        pageNumber = Computed(Dep<String>(I18n::Texts.SeparatorSlash), [pager](const String& slash) {
            return Join(ToText(pager.page + 1), slash, ToText(std::max(pager.count, 1)));
        });
    }
    return New<Cols>()->Height(60)->Gap(10)->Children({
        arrow(Assets::AnglesLeft, pager.page > 0, 0),
        arrow(Assets::AngleLeft, pager.page > 0, pager.page - 1),
        New<LblBtn>()->Title(pageNumber)->Enabled(!pager.hasEnd || pager.count > 1)
            ->OnClick([=, router = route.router, id = route.id] { JumpToPage(pager, router, id); }),
        arrow(Assets::AngleRight, pager.hasNext, pager.page + 1),
        arrow(Assets::AnglesRight, pager.hasNext, pager.last),
    });
}

}  // namespace Vantrel::Routes
