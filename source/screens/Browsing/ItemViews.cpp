#include "Browsing/ItemViews.h"

#include "AppData/Blacklist.h"
#include "AppData/ItemUtils.h"
#include "Assets/Assets.h"
#include "Canvas/CanvasSystem.h"
#include "Clients/ContentClient.h"
#include "Clients/ServiceClient.h"
#include "Core/Items.h"
#include "Details/Details.h"
#include "Internationalization/TextKeys.h"
#include "Routing/LoadingRoute.h"
#include "Theme/ContentSystem.h"
#include "UI/Common/AsyncImg.h"
#include "UI/Common/Avatars.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "text/TextLayout.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using Text::Anchor;
namespace ItemUtils = AppData::ItemUtils;

Dep<bool> ItemView::IsBlacklisted() const {
    return Computed({item, AppData::Blacklist::Value(), I18n::Update()}, [item = item] {
        auto user = item.Get().As<Core::UserItem>();
        return user ? ItemUtils::GetIsBlacklisted(*user) : ItemUtils::GetIsBlacklisted(*item.Get());
    });
}

Dep<String> ItemView::TextUnless(const Dep<bool>& isBlacklisted, String (*get)(const Core::IItem& item)) const {
    return Computed({item, isBlacklisted, I18n::Update()}, [item = item, isBlacklisted, get] {
        return isBlacklisted.Get() ? String("-") : I18n::TextValue(get(*item.Get()));
    });
}

Dep<String> ItemView::UserHandle(const Dep<bool>& isBlacklisted) const {
    return Computed({item, isBlacklisted, I18n::Update()}, [item = item, isBlacklisted]() -> String {
        return isBlacklisted.Get() ? String() : ItemUtils::GetHandle(dynamic_cast<const Core::UserItem&>(*item.Get()));
    });
}

// ---- The picture ----

// A replay is shown as the level that was played.
static const Core::LevelItem* GetLevel(const Core::IItem& item) {
    if (auto replay = dynamic_cast<const Core::ReplayItem*>(&item)) return &*replay->level;
    return dynamic_cast<const Core::LevelItem*>(&item);
}

Handle<UI::Widget> ItemThumbnail::Setup() {
    auto isBlacklisted = IsBlacklisted();
    if (kind_ == ItemType::User) {
        return New<UserAvatarByHandle>()->IsBlacklisted(isBlacklisted)->Handle(UserHandle(isBlacklisted))->Token(token)
            ->Maskable(maskable);
    }
    auto makePlates = [=, this, isLevel = GetLevel(*item.Get()) != nullptr](bool isLarge) {
        std::vector plates{MakeBadge(isLarge)};
        if (isLevel) plates.insert(plates.end(), {MakeRating(isBlacklisted, isLarge), MakeEngine(isBlacklisted, isLarge)});
        return UI::Widgets(std::move(plates));
    };
    return New<Div>()->Children({MakePicture(isBlacklisted), New<Div>()->ChildrenReactive(Computed(isFullSize, makePlates))});
}

Handle<UI::Widget> ItemThumbnail::MakePicture(const Dep<bool>& isBlacklisted) {
    auto reference = Computed(item, [](const Routes::Item& now) { return ItemUtils::GetComputedThumbnail(*now); });
    auto get = [item = item, client = client, isBlacklisted](CancellationToken run) {
        return client->GetThumbnail(isBlacklisted.Get() ? Routes::Item() : item.Value(), {.token = run});
    };
    return New<AsyncImg>()->Get(get)->Deps({isBlacklisted, reference})->DefaultTexture(Assets::GetTexture(kind_))->Token(token)
        ->Maskable(maskable);
}

Handle<UI::Widget> ItemThumbnail::MakeBadge(bool isLarge) {
    float side = isLarge ? 60 : 40;
    auto isIncompatible = Computed(item, [](const Routes::Item& now) { return !now->IsCompatible(); });
    return New<Bg>()->Color(Theme::Main::Warning)->Maskable(maskable)->Transform({1, 1}, {1, 1}, {-side, -side})
        ->ShownWhile(isIncompatible)->Children({
            New<Img>()->Texture(Assets::Exclamation.Get())->Maskable(maskable)->Margin(isLarge ? 10 : 5),
        });
}

Handle<UI::Widget> ItemThumbnail::MakeRating(const Dep<bool>& isBlacklisted, bool isLarge) {
    float side = isLarge ? 60 : 40, margin = isLarge ? 10 : 5;
    int fontSize = isLarge ? 32 : 24;
    auto text = TextUnless(isBlacklisted, [](const Core::IItem& now) { return ToText(GetLevel(now)->rating); });
    // A square, or wider if the label needs it even at its smallest font size.
    auto place = Computed(text, [=](const String& now) {
        float width = Text::LayOut(now)->width * static_cast<float>(fontSize) / 2 + 2 * margin;
        return UI::WidgetTransform{{0, 1}, {0, 1}, {0, -side}, {std::max(side, width), 0}};
    });
    return New<Bg>()->Color(Theme::Main::OverlaySurface)->Maskable(maskable)->Transform(place)->Children({
        New<Lbl>()->Text(text)->FontSize(fontSize)->Maskable(maskable)->Margin(margin),
    });
}

Handle<UI::Widget> ItemThumbnail::MakeEngine(const Dep<bool>& isBlacklisted, bool isLarge) {
    auto text = TextUnless(isBlacklisted, [](const Core::IItem& now) { return GetLevel(now)->engine->title; });
    auto margin = isLarge ? Vector4{15, 10, 15, 10} : Vector4{10, 5, 10, 5};
    return New<Rows>()->Main(UI::Alignment::End)->Children({
        New<Container>()->Children({
            New<Bg>()->Color(Theme::Main::OverlaySurface)->Maskable(maskable),
            New<TxtH>()->Text(text)->Height(isLarge ? 40 : 30)->FontSize(isLarge ? 32 : 24)->Alignment(Anchor::MiddleCenter)
                ->Maskable(maskable)->Margin(margin),
        }),
    });
}

// ---- The header ----

Handle<UI::Widget> ItemHeader::Setup() {
    auto isBlacklisted = IsBlacklisted();
    auto anchor = centered ? Anchor::MiddleCenter : Anchor::MiddleLeft;
    auto title = New<Lbl>()->Text(TextUnless(isBlacklisted, [](const Core::IItem& now) { return now.Title(); }))->Height(60)
        ->FontSize(48)->FontStyle(Text::FontStyle::Bold)->Alignment(anchor)->Maskable(maskable);
    if (kind_ == ItemType::User) return New<Rows>()->Children({title});
    auto subtitle = New<Lbl>()->Text(TextUnless(isBlacklisted, [](const Core::IItem& now) { return now.Subtitle(); }))
        ->Height(40)->Alignment(anchor)->Maskable(maskable);
    return New<Rows>()->Gap(5)->Children({MakeTopRow(isBlacklisted), title, subtitle});
}

Handle<UI::Widget> ItemHeader::MakeTopRow(const Dep<bool>& isBlacklisted) {
    auto makeText = [this](Dep<String> text, Anchor anchor) {
        return New<TxtH>()->Text(std::move(text))->Color(Theme::Text::Soften)->FontSize(24)->Alignment(anchor)->Maskable(maskable)
            ->Shrinks(true);
    };
    auto name = Computed({item, isBlacklisted}, [item = item, isBlacklisted] {
        return isBlacklisted.Get() ? String("-") : Join("#", item.Get()->Name());
    });
    auto author = makeText(TextUnless(isBlacklisted, [](const Core::IItem& now) { return ItemUtils::GetAuthorTitle(now); }),
        centered ? Anchor::MiddleRight : Anchor::MiddleLeft);
    auto space = New<Cols>();  // empty, so it yields its width to the texts
    Handle<UI::Widget> button;
    if (router) button = MakeAuthorButton([item = item]() -> const Core::IHasAuthor& { return *item.Get(); }, {item}, client, router);
    return New<Cols>()->Height(30)->Children({
        makeText(name, Anchor::MiddleLeft)->Margin(0, 0, 15, 0),
        centered ? space : nullptr,
        New<Container>()->FullHeight()->Margin(15, 0, 0, 0)->Children({button, author}),
        centered ? nullptr : space,
    });
}

Handle<UI::Widget> MakeAuthorButton(std::function<const Core::IHasAuthor&()> get, const Deps& deps,
    const Handle<Clients::ServerClient>& source, const Handle<Routing::Router>& router) {
    auto make = [=]() -> UI::Widgets {
        auto button = [](Action open) { return New<Btn>()->Type(BtnType::Transparent)->Maskable(true)->OnClick(std::move(open)); };
        if (auto user = get().AuthorUser()) return {button([=] { OpenItem(router, source, Shared<Core::UserItem>(user)); })};
        auto parsed = ItemUtils::TryParseUser(I18n::TextValue(get().Author()));
        if (!parsed || !GetDestinations().openProfile) return UI::Widgets(std::vector<Handle<UI::Widget>>());
        return {button([=] { GetDestinations().openProfile(router, parsed->name, parsed->handle); })};
    };
    Deps all = deps;
    all.push_back(I18n::Update());
    return New<Div>()->Transform({0, 0}, {1, 1}, {-5, -5}, {5, 5})->ChildrenReactive(Computed(all, make));
}

// ---- Cards ----

Handle<UI::Widget> MakeTag(const Core::Tag& tag, bool isLarge) {
    auto icon = Assets::GetIcon(tag.icon);
    float space = isLarge ? 10 : 5, side = isLarge ? 40 : 30;  // margin around the icon, and its side
    float end = space + 5;                                     // margin beside the title
    auto picture = icon ? New<Img>()->Texture(icon)->Maskable(true) : Handle<Img>();
    auto plate = New<Bg>()->Color(Theme::Button::Disabled)->Maskable(true);
    if (tag.title.IsNullOrEmpty()) {
        return plate->Width(2 * space + (icon ? side : 0))->Children({picture ? picture->Margin(space) : nullptr});
    }
    if (picture) picture->Transform({0, 0}, {0, 1}, {space, space}, {space + side, -space});
    return New<Container>()->FullHeight()->Children({
        plate,
        picture,
        New<TxtH>()->Text(I18n::Text(tag.title))->FontSize(isLarge ? 32 : 24)->Alignment(Anchor::MiddleLeft)->Maskable(true)
            ->Margin(icon ? space + side + end : end, space, end, space),
    });
}

namespace {
// Clips the tags if the row has no room for them. It reports their width as its own, so that texts in the row shrink only if
// there are tags.
struct TagStrip final : Mask {
    float GetPreferredWidth(float length) override { return std::max(children[0]->GetPreferredWidth(length), 0.0f); }
    void OnChildrenPreferredSizeChanged() override { ReportPreferredSize(); }
};
}  // namespace

Handle<UI::Widget> MakeTags(const Dep<Array<Shared<Core::Tag>>>& tags, UI::Alignment main) {
    auto pills = Computed(tags, [](const Array<Shared<Core::Tag>>& now) {
        std::vector<Handle<UI::Widget>> all;
        if (!now.IsNull()) for (auto& tag : now) all.push_back(MakeTag(*tag));
        return UI::Widgets(std::move(all));
    });
    return New<TagStrip>()->Children({New<TagCols>()->Main(main)->ChildrenReactive(pills)});
}

namespace {
// A square for a card's picture. It is smaller if the texts beside it would have too little room.
struct PicturePlace final : Div {
    static constexpr float MaxSide = 200, MinSide = 100, TextsWidth = 290;

    PicturePlace() { width = height = UI::Size::Preferred; }
    float GetPreferredWidth(float) override {
        return std::clamp(parent->GetObject().Size().x - TextsWidth, MinSide, MaxSide);
    }
    float GetPreferredHeight(float) override { return GetPreferredWidth(0); }
};
}  // namespace

Handle<UI::Widget> ItemCard::Setup() {
    auto isBlacklisted = IsBlacklisted();
    auto tags = Computed({item, isBlacklisted}, [item = item, isBlacklisted] {
        return isBlacklisted.Get() ? Array<Shared<Core::Tag>>() : item.Get()->Tags();
    });
    if (kind_ == ItemType::User) return MakeUserCard(isBlacklisted, MakeTags(tags, UI::Alignment::End));
    return New<Btn>()->Maskable(maskable)->OnClick(onClick)->Children({
        New<Cols>()->Margin(20)->Gap(20)->Children({
            New<PicturePlace>()->Children({
                New<ItemThumbnail>(kind_)->Item(item)->Client(client)->Token(token)->Maskable(maskable),
            }),
            New<Rows>()->Gap(20)->Children({
                New<ItemHeader>(kind_)->Item(item)->Client(client)->Maskable(maskable),
                MakeTags(tags, UI::Alignment::Center)->Height(40),
            }),
        }),
    });
}

Handle<UI::Widget> ItemCard::MakeUserCard(const Dep<bool>& isBlacklisted, const Handle<UI::Widget>& tags) {
    auto handle = UserHandle(isBlacklisted);
    auto getBanner = [=](CancellationToken run) { return GetUserBanner(ThemeImage::MultiplayerBanner, handle, run); };
    return New<Btn>()->Maskable(maskable)->OnClick(onClick)->Children({
        MakeRowBanner(getBanner, {handle}, token),
        New<Cols>()->Margin(10)->Gap(10)->Children({
            New<ItemThumbnail>(kind_)->Item(item)->Client(client)->Token(token)->Maskable(maskable)->Width(40),
            New<TxtH>()->Text(TextUnless(isBlacklisted, [](const Core::IItem& now) { return now.Title(); }))
                ->Alignment(Anchor::MiddleLeft)->Shrinks(true)->Maskable(maskable)->Margin(0, 0, 10, 0),
            tags,
        }),
    });
}

Task<Handle<Draw::Texture>> GetUserBanner(ThemeImage image, Dep<String> handle, CancellationToken run) {
    if (handle.Get().IsNull()) co_return nullptr;
    auto profile = co_await Clients::ServiceClient::GetUserProfileCached(handle.Value(), run);
    if (!profile) co_return nullptr;
    co_return co_await GetThemeBanner(image, profile->bannerType, run);
}
Task<Handle<Draw::Texture>> GetThemeBanner(ThemeImage image, String look, CancellationToken run) {
    auto theme = Content::ContentSystem::FindTheme(look);
    if (!theme) co_return nullptr;
    auto file = image == ThemeImage::Banner ? theme->banner : theme->multiplayerBanner;
    co_return co_await Clients::ContentClient::GetThemeImage(image, theme->title, file, {.token = run});
}

Handle<UI::Widget> MakeRowBanner(GetPicture get, Deps deps, const CancellationToken& token) {
    deps.push_back(Content::ContentSystem::Themes());
    auto banner = New<AsyncImg>()->Get(std::move(get))->Deps(std::move(deps))->DefaultTexture(Assets::Transparent)->ShowLoading(false)
        ->AspectRatio(9)->Token(token)->Maskable(true)->Group(0.4f, false, false);
    return New<Mask>()->Transform({0, 0}, {0, 1}, {0, 0}, {540, 0})->Children({banner});
}

UI::Widgets MakeLoadingHead(const Item& item, const Handle<Clients::ServerClient>& client, const CancellationToken& token) {
    ItemType kind = item->GetType();
    auto isLarge = Computed(Canvas::CanvasSystem::Size(), [](Vector2 canvas) { return canvas.y > 720; });
    auto thumbnail = New<ItemThumbnail>(kind)->Item(item)->Client(client)->Token(token)->IsFullSize(isLarge);
    return {New<ItemHeader>(kind)->Item(item)->Client(client), Routing::LoadingRouteBase::MakePicture(560, 240, thumbnail)};
}

Handle<UI::Widget> MakeCardPlaceholder(ItemType kind, Handle<UI::Widget> content) {
    return New<Bg>()->Color(Theme::Button::Disabled)->Maskable(true)->Height(ItemCard::GetHeight(kind))->Children({std::move(content)});
}

Handle<UI::Widget> MakeMissingCard(ItemType kind, bool isLoading, bool maskable) {
    float half = ItemCard::GetIndicatorSize(kind);
    Handle<UI::Widget> icon = New<Img>()->Texture(Assets::XMark.Get())->Color(Theme::Text::Disabled)->Maskable(maskable);
    if (isLoading) icon = New<Loading>()->Maskable(maskable);
    return MakeCardPlaceholder(kind, icon->Transform({0.5f, 0.5f}, {0.5f, 0.5f}, {-half, -half}, {half, half}));
}

UI::Widgets ArrangeRow(ItemType kind, const Handle<UI::Widget>& card, const PlaceButtons& buttons) {
    auto& [up, down, remove] = buttons;
    if (kind == ItemType::User) return {card, up, down, remove};
    return {card, New<Rows>()->Width(60)->Children({remove, New<Div>(), up, down})};
}

Handle<UI::Widget> SourceItemCard::Setup() {
    isLoading_ = Ref(true);
    found_ = Ref(Item());
    loader_.emplace([this](CancellationToken run) { return Fetch(run); }, isLoading_, token);
    OnMounted([this] { loader_->Load(); });
    OnUnmount([this] { loader_->Cancel(); });
    auto content = Computed({isLoading_, found_}, [this] { return UI::Widgets{MakeContent()}; });
    return New<Div>()->ChildrenReactive(content);
}

Task<> SourceItemCard::Fetch(CancellationToken run) {
    try {
        found_.Set((co_await client_->GetDetails({kind_, name_, name_}, {.token = run}))->item);
    } catch (const std::exception&) {  // shown as a cross
    }
}

Handle<UI::Widget> SourceItemCard::MakeContent() {
    if (auto item = found_.Value()) {
        return New<ItemCard>(kind_)->Item(item)->Client(client_)->Token(token)->Maskable(maskable)->OnClick([=, this] { onClick(item); });
    }
    return MakeMissingCard(kind_, isLoading_.Value(), maskable);
}

}  // namespace Vantrel::Routes
