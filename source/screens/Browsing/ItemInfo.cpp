// The page of one kind of items on a source: a search, and the sections that the source has put together.
#include "Assets/Assets.h"
#include "Details/Details.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "I18n/Texts.h"
#include "Internationalization/ForKind.h"
#include "Internationalization/TextKeys.h"
#include "Logging/AnalyticsSystem.h"
#include "Routing/Layout.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/TextInputs.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;

struct ItemInfoRoute : Routing::Route {
    ItemType kind;
    Source source;
    String type;
    OnItem onItem;
    Ref<String> title{String()};
    Ref<String> keywords{String("")};
    Shared<Core::Server::ServerItemInfo> info;

    ItemInfoRoute(ItemType itemKind, Source from, String infoType, OnItem take)
        : kind(itemKind), source(std::move(from)), type(std::move(infoType)), onItem(std::move(take)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::GetTexture(kind); }
    Dep<String> MenuTitle() override {
        auto defaultTitle = I18n::ForKind(kind, I18n::Routes.Server.Infos, [](auto& texts) { return texts.Title; });
        return Computed({title, I18n::Update()}, [title = title, defaultTitle] {
            return title.Get().IsBlank() ? defaultTitle.Value() : I18n::TextValue(title.Get());
        });
    }

    Task<Routing::RouteContent> Setup() override {
        layout->Keep("keywords", keywords);
        OnMounted([this] { Analytics::AnalyticsSystem::LogViewServerItemRouteEvent("ServerItemInfo", source, kind); });
        if (kind == ItemType::Room) OnReactivated([this] { layout->Refresh(); });
        FollowSource(*this, source, [this] { layout->Refresh(); });
        auto banner = CreateBanner({.getTexture = [this](CancellationToken run) {
            return source->GetServerBanner(info ? info->banner : nullptr, {.loading = loading, .token = run});
        }, .scrollable = true});

        info = co_await source->GetInfo(kind, type, MakeConfig());
        title.Set(info->title);
        std::vector sections{MakeSearch()};
        for (auto& section : info->sections) sections.push_back(ItemSection(section, {source, router, token, onItem}));
        co_return Sections(sections).WithBackgrounds(banner);
    }

    Routing::RouteSection MakeSearch() {
        Handle<UI::Widget> create, advanced;
        bool canCreate = kind != ItemType::Room || GetDestinations().joinRoom;  // its creator joins it at once
        if (canCreate && !info->creates.IsNull() && !info->creates.IsEmpty()) {
            create = MakeButton(Assets::Plus, I18n::Common.Create, [this] {
                return CreateItem(kind, info->creates, Handle<Routing::Route>(this), source, onItem);
            });
        }
        if (info->searches.IsNull()) {
            auto more = MakeButton(Assets::More, I18n::Common.More, [this] { SearchQuickly(""); });
            return {Assets::GetTexture(kind), New<Grd>()->Children({create, more})};
        }
        if (!info->searches.IsEmpty()) {
            advanced = MakeButton(Assets::Advanced, I18n::Routes.Server.Infos.Advanced, [this] { SearchByForm(); });
        }
        auto icon = Computed(keywords, [](const String& now) { return now.IsBlank() ? Assets::More.Get() : Assets::Search.Get(); });
        auto buttonTitle = Computed({I18n::Update(), keywords}, [keywords = keywords] {
            return (keywords.Get().IsBlank() ? I18n::Common.More : I18n::Common.Search).Value();
        });
        return {Assets::Search.Get(), New<Rows>()->Gap(20)->PreferredHeight()->Children({
            New<TxtInput>()->Value(keywords)->Icon(Assets::Search.Get())->Placeholder(I18n::Texts.KeywordsPlaceholder)
                ->CharacterLimit(256)->KeyboardType(Text::KeyboardType::Search)->OnSubmit([this] { SearchQuickly(keywords.Value()); }),
            New<Grd>()->Children({create, advanced,
                New<ImgLblBtn>()->Icon(icon)->Title(buttonTitle)->OnClick([this] { SearchQuickly(keywords.Value()); })}),
        })};
    }

    void SearchQuickly(const String& words) {
        ListTarget target{kind, source, QuickSearchQueries(words, info->quickSearchValues), Ref(0), onItem};
        router->Push([target] { return ItemList(target); });
    }
    // Going back from the list leads to the filled-in form.
    void SearchByForm() {
        Routing::StepResult<ServerFormData> result;
        auto search = [info = info, source = source] { return Search({info->searches, {}, source}, info->quickSearchValues); };
        Routing::StepChain(router).Step(search, result).Complete([=, router = router, kind = kind, source = source, onItem = onItem] {
            router->Push([=] { return ItemList({kind, source, result.Value().values, Ref(0), onItem}); });
        });
    }
};

}  // namespace

Handle<Routing::Route> ItemInfo(ItemType kind, Source source, String type, OnItem onItem) {
    return New<ItemInfoRoute>(kind, std::move(source), std::move(type), std::move(onItem));
}

}  // namespace Vantrel::Routes
