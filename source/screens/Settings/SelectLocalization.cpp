#include "Assets/Assets.h"
#include "Clients/I18nClient.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/InternationalizationSystem.h"
#include "Json/Validator.h"
#include "Routing/Layout.h"
#include "Settings/Pickers.h"
#include "Settings/Settings.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "UI/LayoutPause.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
namespace I18nClient = Clients::I18nClient;

struct SelectLocalizationRoute : Routing::StepRoute<Language> {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Localization; }
    Dep<String> MenuTitle() override { return I18n::Routes.SelectLocalization.Title; }

    Task<Routing::RouteContent> Setup() override {
        std::optional<I18nClient::Localizations> languages;
        try {
            languages = co_await I18nClient::GetAvailableLocalizations(MakeConfig());
        } catch (const std::exception&) {  // the error has been shown
        }
        co_return languages ? MakeChoice(*languages) : MakeRetry();
    }

    Routing::RouteContent MakeChoice(const I18nClient::Localizations& languages) {
        std::vector<Handle<UI::Widget>> buttons;
        for (auto& language : languages) {
            if (!Validator::IsValid(language)) continue;  // one bad entry must not prevent the others
            buttons.push_back(New<ImgLblBtn>()->Icon(Assets::Localization.Get())->Title(language->title)->Width(640)
                ->OnClick([=, this] { return Choose(language); }));
        }
        return Widgets({
            New<TxtV>()->Text(I18n::Routes.SelectLocalization.Description),
            New<Rows>()->PreferredHeight()->Gap(20)->Children(std::move(buttons)),
        });
    }

    // In a flow, goes on to the next step at once: without a network, there is nothing to choose.
    Routing::RouteContent MakeRetry() {
        if (onNext) OnMounted([this] { onNext(nullptr); });
        return Widgets({
            New<TxtV>()->Text(I18n::Routes.SelectLocalization.Error),
            MakeButtonRow({
                MakeButton(Assets::Redo, I18n::Common.Retry, [this] { layout->Refresh(); }),
            }),
        });
    }

    Task<> Choose(Language language) {
        bool isDone = true;
        try {
            co_await Use(language);
        } catch (const std::exception&) {
            isDone = false;
        }
        onNext(isDone ? language : nullptr);
    }
    virtual Task<> Use(Language) { co_return; }
};

struct SelectUILocalizationRoute final : SelectLocalizationRoute {
    Task<> Use(Language language) override {
        auto texts = co_await Load([=, this] {
            return I18nClient::GetLocalization(language->name, language->title, MakeConfig());
        });
        UI::LayoutPause pause;
        Settings::UI::Localization.Set(*language);
        Internationalization::InternationalizationSystem::Load(texts, true);
    }
};

}  // namespace

Handle<Routing::StepRoute<Language>> SelectLocalization() { return New<SelectLocalizationRoute>(); }
Handle<Routing::StepRoute<Language>> SelectUILocalization() { return New<SelectUILocalizationRoute>(); }

}  // namespace Vantrel::Routes
