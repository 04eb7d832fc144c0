#include "AppData/UserState.h"
#include "Assets/Assets.h"
#include "Clients/I18nClient.h"
#include "Core/Product.h"
#include "Extensions/ArrayExtensions.h"
#include "Home/Home.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "loop/Window.h"
#include "web/Uri.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;

constexpr const char* Letter[] = {
    "Hello, I'm Corvin, the developer of Vantrel.",
    "Vantrel began as an evening project: I wanted to play my friends' songs in a game whose rules they could change "
    "themselves. Their friends wanted the same, and so it grew into a home for rhythm games made by their players, each "
    "with its own way to play.",
    "All that is worth playing here was made by somebody like you. Thank you for every level, and thank you for playing!",
};

std::vector<Handle<UI::Widget>> MakeLegalTexts() {
    std::vector<Handle<UI::Widget>> texts{New<TxtV>()->Text(I18n::Routes.About.Legal.Description)};
    constexpr std::pair<const char*, const char*> Documents[] = {
        {"Terms of Service", "/tos"},
        {"End User License Agreement", "/eula"},
        {"Privacy Policy", "/privacy"},
    };
    for (auto [name, path] : Documents) {
        texts.push_back(New<RichTxtV>()->Text(Join(name, "\n", Product::Current().website, path)));
    }
    return texts;
}

// The mail begins with the facts that support would ask for first.
void WriteToSupport() {
    auto user = AppData::UserState::Profile().Value();
    std::string line(50, '-');
    String body = Format("{0}\nVersion: {1}\nPlatform: {2}\nAccount: {3}\n{0}", line, Product::Current().version,
        Product::Current().platform, user ? user->FullName() : "-");
    Loop::OpenOutside(Join("mailto:", Product::Current().supportEmail, "?body=", Web::Escape(body)).ToStd());
}

struct AboutRoute final : Routing::Route {
    Ref<bool> isLoading{true};
    Ref<Array<String>> contributors{Array<String>()};

    Handle<Draw::Texture> MenuIcon() override { return Assets::Heart; }
    Dep<String> MenuTitle() override { return I18n::Routes.About.Title; }

    Task<Routing::RouteContent> Setup() override {
        OnMounted([this] { return LoadContributors(); });
        const auto& texts = I18n::Routes.About;
        std::vector<Handle<UI::Widget>> letter;
        for (const char* paragraph : Letter) letter.push_back(New<TxtV>()->Text(paragraph));
        auto copy = [this]() -> UI::Widgets {
            return {New<ImgBtn>()->Icon(Assets::Copy.Get())->OnClick([this] {
                Loop::SetClipboard(Extensions::JoinAll(Letter, "\n").ToStd());
                router->ShowSuccess(I18n::Common.CopySuccess.Title);
            })};
        };
        co_return Sections({
            {Assets::Letter.Get(), texts.Letter.Title, copy, letter},
            {Assets::Support.Get(), texts.Support.Title, {
                New<TxtV>()->Text(texts.Support.Description(Product::Current().supportEmail)),
                New<Grd>()->Children({
                    MakeButton(Assets::Email, texts.Support.Email, WriteToSupport),
                }),
            }},
            {Assets::Legal.Get(), texts.Legal.Title, MakeLegalTexts()},
            {Assets::Music.Get(), texts.Music.Title, {New<TxtV>()->Text("Welcome to Vantrel - Quillon")}},
            {Assets::Localization.Get(), texts.Translation.Title, {
                New<RichTxtV>()->Text(texts.Translation.Description),
                New<Rows>()->PreferredHeight()->ChildrenReactive(
                    Computed({isLoading, contributors}, [this] { return MakeNames(); })),
            }},
        });
    }

    UI::Widgets MakeNames() {
        auto small = [](auto widget) { return widget->Width(100)->Height(100); };
        if (isLoading.Value()) return {small(New<Loading>())};
        auto names = contributors.Value();
        if (names.IsNull()) return {small(New<Img>()->Texture(Assets::XMark.Get())->Color(Theme::Text::Disabled))};
        return {New<TxtV>()->Text(Extensions::JoinAll(names, "\n"))};
    }

    Task<> LoadContributors() {
        try {
            contributors.Set(co_await Clients::I18nClient::GetContributors({.token = token}));
        } catch (const std::exception&) {  // shown as a cross
        }
        isLoading.Set(false);
    }
};

struct LegalNoticeRoute final : Routing::StepRoute<> {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Legal; }
    Dep<String> MenuTitle() override { return I18n::Routes.About.Legal.Title; }

    Task<Routing::RouteContent> Setup() override {
        auto rows = MakeLegalTexts();
        if (onNext) {
            rows.push_back(MakeButtonRow({
                MakeButton(Assets::AngleRight, I18n::Common.Next, onNext),
            }));
        }
        co_return Widgets(rows);
    }
};

}  // namespace

Handle<Routing::Route> About() { return New<AboutRoute>(); }
Handle<Routing::StepRoute<>> LegalNotice() { return New<LegalNoticeRoute>(); }

}  // namespace Vantrel::Routes
