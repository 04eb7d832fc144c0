#include "Assets/Assets.h"
#include "Clients/ContentClient.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Routing/Layout.h"
#include "Settings/Pickers.h"
#include "Settings/Settings.h"
#include "Theme/ContentSystem.h"
#include "Theme/Theme.h"
#include "UI/Common/AsyncImg.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Clients::ContentClient::GetThemeImage, Clients::ContentClient::ThemeImage;
using Theme::ThemePointer;

// The theme's picture, or the logo in its colours.
Handle<UI::Widget> MakePreview(const ThemePointer& theme, const CancellationToken& token) {
    Handle<Draw::Texture> logo = Assets::VantrelLeft;
    if (Core::Vrl::IsNullOrEmpty(theme->thumbnail)) {
        return New<Img>()->Texture(logo)->Color(theme->text.normal)->Transform({0.5f, 0.5f}, {0.5f, 0.5f}, {-50, -50}, {50, 50});
    }
    return New<AsyncImg>()->Get([theme](CancellationToken run) {
        return GetThemeImage(ThemeImage::Thumbnail, theme->title.Value(), theme->thumbnail, {.token = run});
    })->DefaultTexture(logo)->DefaultColor(theme->text.normal)->AspectRatio(2)->Token(token);
}

struct SelectThemeRoute : Routing::StepRoute<> {
    Handle<UI::Widget> next;  // the button that continues a flow; null outside of one

    Handle<Draw::Texture> MenuIcon() override { return Assets::Theme; }
    Dep<String> MenuTitle() override { return I18n::Routes.SelectTheme.Title; }

    Task<Routing::RouteContent> Setup() override {
        auto buttons = Computed(Content::ContentSystem::Themes(), [this](const Array<Shared<Core::Content::ContentTheme>>& themes) {
            std::vector<Handle<UI::Widget>> all;
            for (auto& theme : themes) {
                all.push_back(MakeChoice(theme->name, std::make_shared<Theme::Theme>(Theme::Theme::From(*theme))));
            }
            all.push_back(MakeChoice("Dark", Theme::Default::DarkTheme()));
            all.push_back(MakeChoice("Light", Theme::Default::LightTheme()));
            return UI::Widgets(std::move(all));
        });
        if (onNext) {
            next = MakeButtonRow({
                MakeButton(Assets::AngleRight, I18n::Common.Next, [this] { onNext(); }),
            });
        }
        std::vector<Handle<UI::Widget>> rows{
            New<TxtV>()->Text(I18n::Routes.SelectTheme.Description),
            New<Grd>()->CellWidth(420)->CellHeight(270)->ChildrenReactive(buttons),
        };
        if (next) rows.push_back(next);
        co_return Widgets(std::move(rows));
    }

    Handle<UI::Widget> MakeChoice(const String& name, ThemePointer theme) {
        return New<Btn>()->OnClick([=, this] { return Use(name, theme); })->Children({
            New<Bg>()->Color(theme->main.background)->Margin(10, 10, 10, 60)->Children({MakePreview(theme, token)}),
            New<Lbl>()->Text(theme->title)->Margin(10, 220, 10, 10),
        });
    }

    // Fetches the theme's background first, so that everything changes at once.
    Task<> Use(String name, ThemePointer theme) {
        if (!Core::Vrl::IsNullOrEmpty(theme->background)) {
            co_await Load([=, this] {
                return Clients::ContentClient::GetThemeBackgroundHash(theme->title.Value(), theme->background, MakeConfig());
            });
        }
        Settings::UI::Theme.Set(name);
        if (next) layout->ScrollTo(*next);  // it may lie below many themes
    }
};

}  // namespace

Handle<Routing::StepRoute<>> SelectTheme() { return New<SelectThemeRoute>(); }

}  // namespace Vantrel::Routes
