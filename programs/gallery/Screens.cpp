// The program's screens, and what may lie over them.
#include "Browsing/Browsing.h"
#include "Settings/Editors.h"
#include "Settings/Maintenance.h"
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

static const Page jump("screen-jump", [] { return Routes::JumpToPage(2, 5); });
static const Page tween("screen-tween", [] {
    return Routes::EditTween("Combo", Ref(Core::UI::Tween{1.2f, 1, 0.2f, Core::UI::Ease::OutCubic}),
        {1.2f, 1, 0.2f, Core::UI::Ease::InCirc}, true);
});

}  // namespace Vantrel::Gallery
