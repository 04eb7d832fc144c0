// The user's settings for one source. Every change is saved at once, and sent with the next request.
#include "Assets/Assets.h"
#include "Browsing/Browsing.h"
#include "Browsing/Options.h"
#include "Fields/ChoiceFields.h"
#include "Fields/NumberFields.h"
#include "I18n/Routes.h"
#include "Routing/Layout.h"
#include "Settings/Configurations.h"
#include "Settings/Pickers.h"
#include "Settings/Settings.h"
#include "UI/Common/Stacks.h"
#include "UI/Popup/PopupExtensions.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using namespace UI::Common::Fields;
using Core::AvailableLocalization;

struct SourceConfigurationRoute : Routing::Route {
    Source source;
    Shared<Core::Server::ServerConfiguration> configuration;
    bool hasAuthentication;
    SourceConfigurationRoute(Source from, Shared<Core::Server::ServerConfiguration> offered, bool canLogIn)
        : source(std::move(from)), configuration(std::move(offered)), hasAuthentication(canLogIn) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Configuration; }
    Dep<String> MenuTitle() override { return I18n::Routes.Server.Home.Configuration; }

    Task<Routing::RouteContent> Setup() override {
        OnMounted([router = router] {
            UI::Popup::ShowTip(router, "ServerConfiguration", I18n::Routes.Server.Configuration.Tip.Message);
        });
        namespace Stored = Configurations::Server;
        const auto& texts = I18n::Routes.Server.Configuration.Options;
        const Core::VL vl = *source->GetVL();
        std::vector<Handle<UI::Widget>> fields{
            MakeLanguageField(texts.Localization, Stored::Localization(vl), Settings::UI::Localization),
            MakeLanguageField(texts.FallbackLocalization, Stored::FallbackLocalization(vl), Settings::UI::FallbackLocalization),
        };
        if (hasAuthentication) {
            fields.push_back(New<ToggleField>()->Title(texts.AutoLogin.Title)->Description(texts.AutoLogin.Description)
                ->Value(Stored::AutoLogin(vl)));
        }
        AddOptions(fields, Stored::Options(vl));
        co_return Sections({{Assets::Options.Get(), texts.Title, {New<Rows>()->PreferredHeight()->Gap(20)->Children(std::move(fields))}}});
    }

    // A source without a language of its own follows the app's.
    Handle<UI::Widget> MakeLanguageField(const I18n::DescribedI18n& texts, Ref<Shared<AvailableLocalization>> stored,
        Ref<AvailableLocalization> appLanguage) {
        auto shown = Computed({stored, appLanguage}, [=] { return stored.Get() ? *stored.Get() : appLanguage.Value(); });
        return New<LocalizationField>()->Title(texts.Title)->Description(texts.Description)->Value(shown)->OnClick([=, this] {
            Routing::StepResult<Shared<AvailableLocalization>> chosen;
            Routing::StepChain(router).Step([] { return SelectLocalization(); }, chosen).CompleteAndBackTo(id, [=] {
                auto language = chosen.Value();
                if (language) stored.Set(*language == appLanguage.Get() ? nullptr : language);
            });
        });
    }

    void AddOptions(std::vector<Handle<UI::Widget>>& fields, const Ref<Clients::Queries>& stored) {
        // Each change writes all options, so refresh if another such screen, which was above this one, has changed some.
        OnReactivated([=, this] {
            if (Configurations::Server::Options(*source->GetVL()).Get() != stored.Get()) layout->Refresh();
        });
        OptionContext context{.client = source, .router = router, .id = id, .token = token, .inputIcon = Assets::Keyboard};
        for (auto& option : configuration->options) {
            const String* text = stored.Get().Find(option->query);
            auto write = [stored, query = option->query](const String& now, const Files&) {
                auto values = stored.Value();
                if (now.IsNull()) values.Remove(query);
                else values.Set(query, now);
                stored.Set(std::move(values));
            };
            if (auto field = MakeOptionField(option, text ? *text : String(), context, write)) fields.push_back(field);
        }
    }
};

}  // namespace

Handle<Routing::Route> SourceConfiguration(
    Source source, Shared<Core::Server::ServerConfiguration> configuration, bool hasAuthentication) {
    return New<SourceConfigurationRoute>(std::move(source), std::move(configuration), hasAuthentication);
}

}  // namespace Vantrel::Routes
