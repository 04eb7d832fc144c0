// The program's screens, and popups over them.
#include "Browsing/Browsing.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Settings/Editors.h"
#include "Settings/Maintenance.h"
#include "UI/Popup/PopupExtensions.h"
#include "base/Frame.h"
#include "gallery/Gallery.h"

namespace Vantrel::Gallery {

static const Page cache("screen-cache", [] { return Routes::ManageCache(); });
static const Page repository("screen-repository", [] { return Routes::ManageRepository(); });
static const Page busy("screen-busy", [] { return Routes::ManageRepository(); }, [](Handle<Routing::Route> route) -> Task<> {
    route->loading.Set("Repairing repository (12/345)...");
    Spawn(route->Load([token = route->token] { return Frame::Delay(1e9, token); }));
    co_return;
});
static const Page confirmation("screen-confirmation", [] { return Routes::ManageCache(); }, [](Handle<Routing::Route> route) -> Task<> {
    Spawn(route->router->ShowConfirmation("Are you sure to delete all cache?"));
    co_return;
});

// The longest question, and more buttons than any real popup has.
static const Page question("screen-question", [] { return Routes::ManageCache(); }, [](Handle<Routing::Route> route) -> Task<> {
    const auto& words = I18n::Routes.Account.MyAccount.Delete.Confirmation;
    Spawn(route->router->ShowConfirmation([] { return words.Description("Somebody#0042"); }));
    co_return;
});
static const Page choices("screen-choices", [] { return Routes::ManageCache(); }, [](Handle<Routing::Route> route) -> Task<> {
    UI::Popup::Buttons buttons;
    for (int i = 0; i < 6; ++i) buttons.push_back(UI::Popup::MakeOk());
    const auto& help = I18n::Routes.SelectClient.CustomServers.Help.Message;
    Spawn(UI::Popup::ShowInfo(route->router, I18n::Common.Help, help, buttons));
    co_return;
});

static const Page jump("screen-jump", [] { return Routes::JumpToPage(2, 5); });
static const Page tween("screen-tween", [] {
    return Routes::EditTween("Combo", Ref(Core::UI::Tween{1.2f, 1, 0.2f, Core::UI::Ease::OutCubic}),
        {1.2f, 1, 0.2f, Core::UI::Ease::InCirc}, true);
});

}  // namespace Vantrel::Gallery
