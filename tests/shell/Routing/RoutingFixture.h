// Shared by the tests of navigation: small screens that record what happens to them.
#pragma once
#include "Routing/Layout.h"
#include "Routing/MainRouter.h"
#include "UI/Common/Texts.h"
#include "shell/UI/WidgetFixture.h"

namespace Vantrel::Routing {

inline std::string heard;

struct SmallRoute : Route {
    String name;
    Task<> wait = Task<>(Completion<>().GetTask());  // for the content
    bool waits = false;
    float length = 1200;

    explicit SmallRoute(String name) : name(std::move(name)) { heard += "+" + this->name.ToStd() + " "; }
    Handle<Draw::Texture> MenuIcon() override { return nullptr; }
    String DefaultMenuTitle() override { return Join("Title ", name); }
    Task<RouteContent> Setup() override {
        for (auto [what, on] : {std::pair{"m", &Route::OnMounted}, {"u", &Route::OnUnmount}, {"d", &Route::OnDeactivate},
                 {"r", &Route::OnReactivated}}) {
            (this->*on)([this, what] { heard += what + name.ToStd() + " "; });
        }
        if (waits) co_await wait;
        co_return Widgets({New<UI::Common::Lbl>()->Text(Join("Body ", name))->Height(length)});
    }
};

class RoutingTest : public UI::WidgetTest {
protected:
    RoutingTest() { heard.clear(); }
    static MakeRoute Small(const char* name) {
        return [name] { return New<SmallRoute>(name); };
    }
    static std::string Heard() { return std::exchange(heard, ""); }
};

}  // namespace Vantrel::Routing
