#include "Details/ItemDetails.h"

#include "AppData/Blacklist.h"
#include "AppData/Collections.h"
#include "AppData/ItemUtils.h"
#include "Assets/Assets.h"
#include "Browsing/ItemMusic.h"
#include "Browsing/ItemViews.h"
#include "Canvas/CanvasSystem.h"
#include "Clients/Collection/CollectionClient.h"
#include "Core/Items.h"
#include "Details/Actions.h"
#include "Details/Details.h"
#include "Details/KindActions.h"
#include "Details/Resources.h"
#include "Details/Saving.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Logging/AnalyticsSystem.h"
#include "Routing/Layout.h"
#include "Storage/CollectionDataStore.h"
#include "Theme/ContentSystem.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/ListV.h"
#include "UI/Common/Loading.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Texts.h"
#include "loop/Window.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Core::Server::ServerItemDetails;
using Details = Shared<ServerItemDetails>;

struct ItemDetailsRoute : Routing::Route {
    DetailsTarget target;
    Ref<Details> details{Details()};
    Dep<bool> isBlacklisted;
    Dep<bool> hasDescription;
    Handle<Rows> description;   // the widget that shows it
    Handle<UI::Widget> levels;  // the section with a playlist's levels

    explicit ItemDetailsRoute(DetailsTarget shown) : target(std::move(shown)) {}

    const Shared<Core::IItem>& ShownItem() const { return target.item.Get(); }

    Handle<Draw::Texture> MenuIcon() override { return Assets::GetTexture(target.kind); }
    String DefaultMenuTitle() override { return ShownItem() ? I18n::TextValue(ShownItem()->Title()) : target.name; }

    Task<Routing::RouteContent> Setup() override {
        OnMounted([this] { Analytics::AnalyticsSystem::LogViewServerItemRouteEvent("ServerItemDetails", target.source, target.kind); });
        auto item = target.item;
        isBlacklisted = Computed({item, AppData::Blacklist::Value(), I18n::Update()}, [item] {
            return item.Get() && AppData::ItemUtils::GetIsBlacklisted(*item.Get());
        });
        SetMenuTitle(Computed({I18n::Update(), item, isBlacklisted}, [=, name = target.name, hidden = isBlacklisted] {
            if (hidden.Get()) return String("-");
            return item.Get() ? I18n::TextValue(item.Get()->Title()) : name;
        }));
        hasDescription = Computed({details, isBlacklisted}, [=, details = details, hidden = isBlacklisted] {
            return !hidden.Get() && details.Get() && !details.Get()->description.IsBlank();
        });
        auto banner = MakeBanner();
        FollowWithPreview(*this, target.item, target.source, PreviewPlace::Details);
        FollowSource(*this, target.source, [this] { layout->Refresh(); });
        if (!ShownItem()) co_await FetchDetails();
        OnMounted([this] {
            ShowPullTip();
            return AddDetails();
        });
        co_return Sections(MakeSections()).WithBackgrounds(banner);
    }

    UI::Widgets MakeBanner() {
        if (target.kind == ItemType::User) return MakeUserBanner();
        auto picture = Computed(target.item, [](const Shared<Core::IItem>& now) {
            return now ? AppData::ItemUtils::GetComputedThumbnail(*now) : Shared<Core::Vrl>();
        });
        return CreateBanner({.getTexture = [this](CancellationToken run) {
            return target.source->GetThumbnail(isBlacklisted.Get() ? Shared<Core::IItem>() : ShownItem(), {.token = run});
        }, .fullWidth = true, .scrollable = true, .deps = {isBlacklisted, picture}});
    }

    UI::Widgets MakeUserBanner() {
        auto handle = Computed({target.item, isBlacklisted, I18n::Update()}, [this] {
            if (isBlacklisted.Get() || !ShownItem()) return String();
            return AppData::ItemUtils::GetHandle(dynamic_cast<const Core::UserItem&>(*ShownItem()));
        });
        return CreateBanner({.getTexture = [handle](CancellationToken run) { return GetUserBanner(ThemeImage::Banner, handle, run); },
            .scrollable = true, .deps = {handle, Content::ContentSystem::Themes()}});
    }

    // ---- Sections from the item's own record ----

    std::vector<Routing::RouteSection> MakeSections() {
        if (target.kind == ItemType::Post || target.kind == ItemType::User) return {MakeOnlySection()};
        std::vector sections{MakeMain(), MakeDescription(), MakeTagSection()};
        AddRelated(sections);
        return sections;
    }
    // Items of these kinds are shown with a tip to scroll for more, until the user has done so once for the kind.
    void ShowPullTip() {
        switch (target.kind) {
            case ItemType::Post: return layout->ShowPullTip("ServerPostDetails");
            case ItemType::Playlist: return layout->ShowPullTip("ServerPlaylistDetails");
            case ItemType::Level: return layout->ShowPullTip("ServerLevelDetails");
            case ItemType::User: return layout->ShowPullTip("ServerUserDetails");
            default: return;
        }
    }

    Handle<ItemThumbnail> MakeThumbnail() {
        return New<ItemThumbnail>(target.kind)->Item(target.item)->Client(target.source)->Token(token);
    }
    Handle<ItemHeader> MakeHeader() {
        return New<ItemHeader>(target.kind)->Item(target.item)->Client(target.source)->Router(router);
    }

    // Posts and users are only read: everything is in one section.
    Routing::RouteSection MakeOnlySection() {
        bool isPost = target.kind == ItemType::Post;
        auto noTags = New<TxtH>()->Text(I18n::Routes.Server.Details.Tags.NoTags)->Color(Theme::Text::Disabled)->FontSize(24)
            ->Alignment(Text::Anchor::MiddleLeft);
        auto tags = New<Mask>()->Height(40)->Children({New<TagCols>()->ChildrenReactive(MakeTagList(false, noTags))});
        auto names = New<Rows>()->Gap(20)->Children({MakeHeader()->Centered(false), tags});
        auto picture = MakeThumbnail()->Width(isPost ? 200 : 120);
        auto head = isPost ? UI::Widgets{names, picture} : UI::Widgets{picture, names};
        return {MenuIcon(), New<Rows>()->PreferredHeight()->Gap(60)->Children({
            New<Cols>()->Height(isPost ? 200 : 120)->Gap(20)->Children(head),
            MakeDescriptionPlace(),
            MakeButtonGrid(),
        })};
    }

    Routing::RouteSection MakeMain() {
        return {MenuIcon(), New<Rows>()->PreferredHeight()->Gap(60)->Children({
            MakeHeader(), MakePictureAndActions(), MakeButtonGrid(),
        })};
    }
    // The buttons stand beside the picture, or below it where there is no room for both.
    Handle<UI::Widget> MakePictureAndActions() {
        auto isNarrow = Computed(Canvas::CanvasSystem::Size(), [](Vector2 canvas) { return canvas.x < 1000; });
        auto parts = Computed(isNarrow, [this](bool now) {
            auto actions = MakeKindActions({target.kind, target.item, target.source, this, [this] { layout->ScrollTo(*levels); }});
            return UI::Widgets{now ? PutBelow(std::move(actions)) : PutBeside(std::move(actions))};
        });
        return New<Rows>()->PreferredHeight()->ChildrenReactive(parts);
    }
    Handle<UI::Widget> PutBelow(WidgetList actions) {
        return New<Rows>()->PreferredHeight()->Gap(30)->Children({
            New<Div>()->Height(260)->Children({MakeThumbnail()->IsFullSize(true)->Transform({0.5f, 0}, {0.5f, 1}, {-130, 0}, {130, 0})}),
            New<Grd>()->Children(std::move(actions)),
        });
    }
    Handle<UI::Widget> PutBeside(WidgetList actions) {
        bool isWide = actions.size() >= 4;
        float left = isWide ? -325 : -225;
        return New<Div>()->Height(260)->Children({
            MakeThumbnail()->IsFullSize(true)->Transform({0.4f, 0}, {0.4f, 1}, {left, 0}, {left + 260, 0}),
            New<Grd>()->Transform({0.6f, 0}, {0.6f, 1}, {isWide ? -180.0f : -20.0f, 0}, {isWide ? 320.0f : 220.0f, 0})
                ->Children(std::move(actions)),
        });
    }
    // Decides which buttons there are. They are rebuilt only when this changes: otherwise a press would be lost if the
    // details arrived during it.
    struct OfferedActions {
        Array<Shared<ServerForm>> actions;
        bool canShare = false, canUpdate = false, canDelete = false;
        Shared<Core::IItem> user;
        bool operator==(const OfferedActions&) const = default;
    };
    OfferedActions GetOfferedActions() const {
        OfferedActions offered{.canShare = !ShownItem()->Source().IsNullOrEmpty()};
        // What a collection has only within another item can't be changed by itself.
        auto collection = target.source.As<Clients::CollectionClient>();
        offered.canDelete = collection && target.kind != ItemType::User && collection->Has(*ShownItem());
        offered.canUpdate = offered.canDelete && ShownItem()->CanUpdate();
        if (details.Get() && !details.Get()->actions.IsEmpty()) offered.actions = details.Get()->actions;
        if (target.kind == ItemType::User) offered.user = ShownItem();
        return offered;
    }
    Handle<UI::Widget> MakeButtonGrid() {
        auto offered = Computed({details, target.item}, [this] { return GetOfferedActions(); });
        return New<Grd>()->ChildrenReactive(Computed(offered, [this](const OfferedActions& now) { return MakeButtons(now); }));
    }

    Routing::RouteSection MakeDescription() {
        auto copy = [this] {
            return UI::Widgets{New<ImgBtn>()->Icon(Assets::Copy.Get())->Enabled(hasDescription)->OnClick([this] { CopyDescription(); })};
        };
        return {Assets::Description.Get(), I18n::Routes.Server.Details.Description.Title, copy, {MakeDescriptionPlace()}};
    }
    void CopyDescription() {
        if (!details.Get() || details.Get()->description.IsBlank()) return;
        Loop::SetClipboard(I18n::MultilineTextValue(details.Get()->description).ToStd());
        router->ShowSuccess(I18n::Common.CopySuccess.Title);
    }
    Handle<UI::Widget> MakeDescriptionPlace() {
        return New<Rows>()->PreferredHeight()->Gap(20)->Self(description)->Children(MakeWaiting(I18n::Common.Loading));
    }

    Routing::RouteSection MakeTagSection() {
        const auto& texts = I18n::Routes.Server.Details.Tags;
        auto tags = New<WrapContainer>()->ChildrenReactive(MakeTagList(true, MakeNote(texts.NoTags)));
        return {Assets::Tag.Get(), texts.Title, {tags}};
    }
    // For an item of a blocked author it shows nothing, not even `placeholder`.
    Dep<UI::Widgets> MakeTagList(bool isLarge, Handle<UI::Widget> placeholder) {
        return Computed({target.item, isBlacklisted}, [=, this] {
            WidgetList all;
            if (isBlacklisted.Get()) return UI::Widgets(std::move(all));
            if (auto tags = ShownItem()->Tags(); !tags.IsNull()) {
                for (auto& tag : tags) all.push_back(MakeTag(*tag, isLarge));
            }
            if (all.empty()) all.push_back(placeholder);
            return UI::Widgets(std::move(all));
        });
    }

    // ---- Related items ----

    using GetItem = std::function<Shared<Core::IItem>(const Core::IItem&)>;
    void AddRelated(std::vector<Routing::RouteSection>& sections) {
        const auto& texts = I18n::Routes.Server.Details;
        auto add = [&](ItemType kind, Dep<String> title, GetItem get) {
            sections.push_back({Assets::GetTexture(kind), std::move(title), {MakeRelatedCard(kind, std::move(get))}});
        };
        auto ofEngine = [](ItemType kind) -> GetItem {
            return [kind](const Core::IItem& item) { return dynamic_cast<const Core::EngineItem&>(item).Get(kind); };
        };
        if (target.kind == ItemType::Level) {
            add(ItemType::Engine, texts.Level.Engine.Title, [](auto& item) { return dynamic_cast<const Core::LevelItem&>(item).engine; });
        }
        if (target.kind == ItemType::Replay) {
            add(ItemType::Level, texts.Replay.Level.Title, [](auto& item) { return dynamic_cast<const Core::ReplayItem&>(item).level; });
        }
        if (target.kind == ItemType::Engine) {
            add(ItemType::Skin, texts.Engine.Skin.Title, ofEngine(ItemType::Skin));
            add(ItemType::Background, texts.Engine.Background.Title, ofEngine(ItemType::Background));
            add(ItemType::Effect, texts.Engine.Effect.Title, ofEngine(ItemType::Effect));
            add(ItemType::Particle, texts.Engine.Particle.Title, ofEngine(ItemType::Particle));
        }
        if (target.kind == ItemType::Playlist) {
            sections.push_back({Assets::Level.Get(), texts.Playlist.Levels.Title, {MakeLevels()}});
            levels = sections.back().section;
        }
    }
    Handle<ItemCard> MakeCard(ItemType kind, const Shared<Core::IItem>& item) {
        return New<ItemCard>(kind)->Item(item)->Client(target.source)->Token(token)->OnClick([=, this] {
            OpenItem(router, target.source, item, target.onItem);
        });
    }
    Handle<UI::Widget> MakeRelatedCard(ItemType kind, GetItem get) {
        auto card = Computed(target.item, [=, this](const Shared<Core::IItem>& now) { return UI::Widgets{MakeCard(kind, get(*now))}; });
        return New<Rows>()->PreferredHeight()->ChildrenReactive(card);
    }
    Handle<UI::Widget> MakeLevels() {
        auto list = Computed(target.item, [this](const Shared<Core::IItem>& now) {
            auto all = dynamic_cast<const Core::PlaylistItem&>(*now).levels;
            return UI::Widgets{New<ListV>()->ItemHeight(ItemCard::GetHeight(ItemType::Level))->Count(all.Size())
                ->CreateItem([=, this](int index) { return MakeCard(ItemType::Level, all[index]); })};
        });
        return New<Rows>()->PreferredHeight()->ChildrenReactive(list);
    }

    // ---- Details that only the source knows ----

    Task<> FetchDetails() {
        auto answer = co_await target.source->GetDetails(
            ShownItem() ? Clients::ItemTarget(ShownItem()) : Clients::ItemTarget(target.kind, target.name, target.name),
            MakeConfig());
        token.ThrowIfCancelled();
        details.Set(answer);
        target.item.Set(answer->item);
    }

    Task<> AddDetails() {
        bool hasFailed = false;
        try {
            if (!details.Get()) co_await FetchDetails();
        } catch (const std::exception&) {  // the error has been shown
            hasFailed = true;
        }
        if (hasFailed) {
            description->UpdateChildren({MakeFailure()});
            co_return;
        }
        ShowDescription();
        const auto& texts = I18n::Routes.Server.Details;
        std::vector<Routing::RouteSection> sections;
        if (details.Get()->hasCommunity)
            sections.push_back(MakeFetchingSection(Assets::Community, texts.Community.Title, MakeCommunity));
        if (auto leaderboards = details.Get()->leaderboards; !leaderboards.IsEmpty()) {
            sections.push_back(MakeFetchingSection(Assets::Leaderboard, texts.Leaderboard.Title,
                [leaderboards](const ItemPage& page) { return MakeLeaderboards(page, leaderboards); }));
        }
        for (auto& section : details.Get()->sections) {
            sections.push_back(ItemSection(section, {target.source, router, token, target.onItem}));
        }
        layout->AddSections(sections, token);
    }

    using MakeContent = std::function<Handle<UI::Widget>(const ItemPage& page)>;
    // A section that asks its source for more, and may scroll to itself.
    Routing::RouteSection MakeFetchingSection(
        const Asset<Handle<Draw::Texture>>& icon, const I18n::PlainText& title, const MakeContent& make) {
        auto sectionWidget = std::make_shared<UI::Widget*>();
        ItemPage page{details.Get()->item, target.source, target.onItem, this,
            [this, sectionWidget] { layout->ScrollTo(**sectionWidget); }};
        Routing::RouteSection section(icon.Get(), title, UI::Widgets{make(page)});
        *sectionWidget = section.section.Get();
        return section;
    }

    void ShowDescription() {
        auto text = Computed({I18n::Update(), hasDescription}, [this] {
            if (!hasDescription.Get()) return UI::Widgets{MakeNote(I18n::Routes.Server.Details.Description.NoDescription)};
            return UI::Widgets{New<RichTxtV>()->Text(I18n::MultilineTextValue(details.Get()->description))->Client(target.source)
                ->Router(router)};
        });
        description->UpdateChildren({New<Rows>()->PreferredHeight()->ChildrenReactive(text)});
    }

    // ---- Buttons ----

    UI::Widgets MakeButtons(const OfferedActions& offered) {
        std::vector<Handle<UI::Widget>> buttons;
        auto add = [&](bool isOffered, const Asset<Handle<Draw::Texture>>& icon, I18n::PlainText title, Action act) {
            if (isOffered) buttons.push_back(MakeButton(icon, title, std::move(act)));
        };
        if (!offered.actions.IsNull()) {
            for (auto& form : offered.actions) buttons.push_back(MakeActionButton(form));
        }
        auto collection = target.source.As<Clients::CollectionClient>();
        bool isPost = target.kind == ItemType::Post;
        if (target.kind == ItemType::User)
            buttons.push_back(MakeProfileButton(dynamic_cast<const Core::UserItem&>(*offered.user)));
        if (isPost || target.kind == ItemType::User) {
            buttons.push_back(New<ImgLblBtn>()->Icon(Assets::Copy.Get())->Title(I18n::Common.Copy)->Enabled(hasDescription)
                ->OnClick([this] { CopyDescription(); }));
        }
        add(isPost, Assets::Resource, I18n::Routes.Server.Details.Actions.Resources, [this] {
            router->Push([item = ShownItem(), source = target.source] { return ItemResources(item, source); });
        });
        add(target.kind != ItemType::User, Assets::Save, I18n::Common.Save, [this] { Save(); });
        add(offered.canShare, Assets::Share, I18n::Common.Share, [this] {
            ShareItem(*router, target.kind, ShownItem()->Source(), ShownItem()->Name());
        });
        add(offered.canUpdate, Assets::Refresh, I18n::Common.Update, [this] { Update(); });
        add(offered.canDelete, Assets::XMark, I18n::Common.Delete, [=, this] { return Delete(collection->id); });
        return buttons;
    }
    // A user's title may end in the handle, as in Alice#1234; openProfile takes the two separately.
    Handle<UI::Widget> MakeProfileButton(const Core::UserItem& user) {
        String handle = AppData::ItemUtils::GetHandle(user);
        std::string name = I18n::TextValue(user.title).ToStd(), suffix = "#" + std::string(handle.ViewOrEmpty());
        if (!handle.IsNull() && name.ends_with(suffix)) name.resize(name.size() - suffix.size());
        return New<ImgLblBtn>()->Icon(Assets::AvatarPlayer.Get())->Title(I18n::Routes.Server.Details.User.Profile.Title)
            ->Enabled(!handle.IsNull() && GetDestinations().openProfile)->OnClick([=, this] {
                GetDestinations().openProfile(router, name, handle);
            });
    }
    Handle<UI::Widget> MakeActionButton(const Shared<ServerForm>& form) {
        auto icon = Assets::GetIcon(form->icon);
        if (!icon) icon = MenuIcon();
        return MakeButton(icon, I18n::Text(form->title), IgnoreDoubleTap([=, this] {
            return RunItemAction({form, icon, target.kind, target.source, Handle<Routing::Route>(this), target.item, target.onItem});
        }));
    }

    void Save() {
        auto save = [item = target.item, source = target.source] {
            return SaveItems(AppData::Collections::GetFavoriteCollection(), Ref(Items{item.Value()}), source);
        };
        Routing::StepChain(router).Step([kind = target.kind] { return ChooseCollection(kind); }).Step(save)
            .CompleteAndBackTo(id);
    }
    void Update() {
        auto update = [item = ShownItem(), source = target.source] { return UpdateItems(Ref(Items{item}), source); };
        Routing::StepChain(router).Step(update).CompleteAndBackTo(id, [this] { ShowUpdated(); });
    }
    // If the server has moved, the item now names another source, and could not be found again by the old one.
    void ShowUpdated() {
        auto items = target.source.As<Clients::CollectionClient>()->store.GetData().GetItems(target.kind);
        int index = Core::CollectionData::FindIndex(items, ShownItem()->Name());
        if (index >= 0) target.item.Set(items[index]->item);
    }
    Task<> Delete(String collection) {
        auto item = ShownItem();
        auto question = [item] { return I18n::Routes.Server.Details.DeleteConfirmation.Description(I18n::Text(item->Title())); };
        if (!co_await router->ShowConfirmation(question, token)) co_return;
        Storage::CollectionDataStore store(collection);
        store.Remove(*item);
        co_await store.Finish();
        router->Remove(id);
    }
};

}  // namespace

Handle<Routing::Route> ItemDetails(DetailsTarget target) { return New<ItemDetailsRoute>(std::move(target)); }

}  // namespace Vantrel::Routes
