/*
 * Holds the parts of a route that need no screen of their own: copies of its content with one list
 * replaced, the loading flag on its layout, and a menu title that can follow another value.
 */
#include "Routing/Route.h"

#include "Routing/Layout.h"

namespace Vantrel::Routing {

RouteContent RouteContent::WithOverlays(UI::Widgets value) const {
    RouteContent content = *this;
    content.overlays = std::move(value);
    return content;
}

RouteContent RouteContent::WithBackgrounds(UI::Widgets value) const {
    RouteContent content = *this;
    content.backgrounds = std::move(value);
    return content;
}

Task<bool> Route::OnBack() { co_return true; }

void Route::SetLoading(bool isLoading) { layout->isLoading.Set(isLoading); }

const Ref<String>& Route::MenuTitleRef() {
    // Made at the first request; later ones get the same cell, so a title set before anyone reads
    // it is kept.
    if (menuTitle_.IsAbsent()) menuTitle_ = Ref(DefaultMenuTitle());
    return menuTitle_;
}

void Route::SetMenuTitle(const Dep<String>& title) {
    WatchAndTrigger(title, [cell = MenuTitleRef()](String now) { cell.Set(std::move(now)); });
}

}  // namespace Vantrel::Routing
