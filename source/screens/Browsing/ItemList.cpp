// The items of a kind that match a search, page by page. The item in the middle of the view is focused: its picture is shown
// behind the list, and its music plays if the user wants previews. On servers, several items can be saved at once; in a
// collection, each can be moved or removed.
#include "AppData/Blacklist.h"
#include "AppData/Collections.h"
#include "AppData/ItemUtils.h"
#include "Assets/Assets.h"
#include "Browsing/ItemMusic.h"
#include "Browsing/ItemViews.h"
#include "Browsing/SearchSummary.h"
#include "Clients/Collection/CollectionClient.h"
#include "Clients/CustomServerClient.h"
#include "Details/Details.h"
#include "Details/Saving.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "I18n/Texts.h"
#include "Internationalization/ForKind.h"
#include "Internationalization/TextKeys.h"
#include "Logging/AnalyticsSystem.h"
#include "Routing/Layout.h"
#include "Settings/Settings.h"
#include "Storage/CollectionDataStore.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Images.h"
#include "UI/Common/PaginationV.h"
#include "UI/Common/Scroll.h"
#include "loop/Window.h"
#include "web/Uri.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Core::Server::ServerItemList;

constexpr float InitialOffset = 80;  // hides the marker above the first page until the user pulls

struct ItemListRoute : Routing::Route {
    ListTarget target;
    Ref<String> title{String()};
    Ref<Item> focused{Item()};

    // From the latest answer.
    Ref<Array<Shared<ServerForm>>> forms{Array<Shared<ServerForm>>()};
    String quickSearchValues;
    Ref<int> pageCount{0};  // negative for a list without an end
    Ref<String> cursor{String()};

    Ref<Array<Item>> selected{Array<Item>(std::vector<Item>())};
    Handle<PaginationV> list;

    explicit ItemListRoute(ListTarget listed) : target(std::move(listed)) {
        if (target.source.As<Clients::CollectionClient>()) target.queries = Clients::CollectionSearch::WithFixedOrder(target.queries);
    }

    Handle<Draw::Texture> MenuIcon() override { return Assets::GetTexture(target.kind); }
    Dep<String> MenuTitle() override {
        auto defaultTitle = I18n::ForKind(target.kind, I18n::Routes.Server.Lists, [](auto& texts) { return texts.Title; });
        return Computed({title, I18n::Update()}, [title = title, defaultTitle] {
            return title.Get().IsBlank() ? defaultTitle.Value() : I18n::TextValue(title.Get());
        });
    }

    Task<Routing::RouteContent> Setup() override {
        layout->Keep("target", target);
        layout->Keep("selected", selected);
        OnMounted([this] { Analytics::AnalyticsSystem::LogViewServerItemRouteEvent("ServerItemList", target.source, target.kind); });
        auto banner = MakeBanner();
        FollowWithPreview(*this, focused, target.source, PreviewPlace::List);
        FollowSource(*this, target.source, [this] { Spawn(Reload()); });
        auto summary = Computed({I18n::Update(), forms}, [forms = forms, queries = target.queries] {
            return SummarizeSearch(forms.Get(), queries);
        });
        auto save = MakeSaveButton();
        auto first = co_await FetchFirst();
        list = MakeList(first->items);
        Routing::RouteContent content = Widgets({list}).WithBackgrounds(banner).WithOverlays({New<Div>()->Children({
            summary.Get().IsNullOrEmpty() ? nullptr : MakeSummary(summary),
            MakeListButtons(),
            save,
        })});
        content.initialOffset = InitialOffset;
        content.showQuickScroll = content.showPullToRefresh = false;
        co_return content;
    }

    // ---- Pages ----

    bool IsEndless() const { return pageCount.Get() < 0; }

    // A link may name any page, and the source may have fewer now than before. target.page is set again at the end, because
    // the list that was loaded before may have changed it while this waited.
    Task<Shared<ServerItemList>> FetchFirst() {
        int page = target.page.Value();
        auto answer = co_await Fetch(page);
        int last = std::max(pageCount.Get() - 1, 0);
        if (!IsEndless() && page > last) answer = co_await Fetch(page = last);
        target.page.Set(page);
        co_return answer;
    }
    Task<Shared<ServerItemList>> Fetch(int page) { return Fetch(page, nullptr); }
    Task<Shared<ServerItemList>> Fetch(int page, String fromCursor) {
        auto answer = co_await target.source->GetList(target.kind, target.queries, {page, fromCursor}, MakeConfig());
        token.ThrowIfCancelled();
        title.Set(answer->title);
        forms.Set(answer->searches);
        quickSearchValues = answer->quickSearchValues;
        pageCount.Set(answer->pageCount);
        cursor.Set(answer->cursor);
        co_return answer;
    }

    Handle<PaginationV> MakeList(const Array<Item>& items) {
        auto pages = New<PaginationV>(IsEndless() ? 0 : target.page.Value(), std::vector{items});
        return pages->View(layout->ScrollV()->VisibleBand())->CurrentPage(target.page)->PageCount(pageCount)->Cursor(cursor)
            ->ItemHeight(ItemCard::GetHeight(target.kind))->CreateItemWidget([this](const Item& item) { return MakeRow(item); })
            ->Margin(0, -60, 0, -60)->OnLoad([this](int page, bool isPrevious) { return AddPage(page, isPrevious); })
            ->OnShift([this](float height) { layout->ScrollV()->Shift(height); })->OnFocus([this](const Item& item) { focused.Set(item); });
    }

    Task<> AddPage(int page, bool isPrevious) {
        bool wasEndless = IsEndless();
        auto answer = co_await Fetch(page, wasEndless ? cursor.Value() : String());
        if (IsEndless() != wasEndless) {
            layout->ScrollV()->SetOffset(InitialOffset);
            list->UpdatePages(IsEndless() ? 0 : page, {answer->items});
        } else if (isPrevious && !wasEndless) {
            list->AddPreviousPage(answer->items);
        } else {
            list->AddNextPage(answer->items);
        }
    }

    // Fetches all loaded pages again, after a change of the collection.
    Task<> Reload() { return Load([this] { return FetchAgain(); }); }
    Task<> FetchAgain() {
        auto [first, last] = list->PageRange();
        const int fetchedPage = first;
        auto answer = co_await Fetch(fetchedPage);  // which also tells how many pages there are now
        int end = IsEndless() ? last : std::max(pageCount.Get() - 1, 0);
        bool wasPageRemoved = first > end;  // the last page was removed with its last item
        last = std::min(last, end);
        first = std::min(first, end);
        std::vector<Array<Item>> pages;
        for (int page = first; page <= last; ++page) {
            if (page != fetchedPage) answer = co_await Fetch(page);
            pages.push_back(answer->items);
        }
        list->UpdatePages(first, std::move(pages));
        if (wasPageRemoved) layout->ScrollV()->SetOffset(list->GetPageOffset(end + 1) - InitialOffset);
    }

    // ---- The focused item's picture ----

    UI::Widgets MakeBanner() {
        auto isBlacklisted = Computed({focused, AppData::Blacklist::Value(), I18n::Update()}, [focused = focused] {
            return focused.Get() && AppData::ItemUtils::GetIsBlacklisted(*focused.Get());
        });
        auto picture = Computed(focused, [](const Item& now) {
            return now ? AppData::ItemUtils::GetComputedThumbnail(*now) : Shared<Core::Vrl>();
        });
        return CreateBanner({.getTexture = [=, this](CancellationToken run) {
            return target.source->GetThumbnail(isBlacklisted.Get() ? Item() : focused.Value(), {.token = run});
        }, .fullWidth = true, .deps = {isBlacklisted, picture}});
    }

    // ---- Rows ----

    Handle<UI::Widget> MakeRow(const Item& item) {
        auto card = New<ItemCard>(target.kind)->Item(item)->Client(target.source)->Token(token)->OnClick([=, this] {
            OpenItem(router, target.source, item, target.onItem);
        });
        if (auto collection = target.source.As<Clients::CollectionClient>()) {
            return New<Cols>()->Children({card, MakeCollectionButtons(item, collection)});
        }
        String address = FindAddress(*item);
        auto share = Button(Assets::Share, !address.IsNullOrEmpty(), [=, this] {
            ShareItem(*router, target.kind, address, item->Name());
        });
        if (target.kind == ItemType::User) return New<Cols>()->Children({card, share});
        return New<Cols>()->Children({card, New<Rows>()->Width(60)->Children({MakeSelector(item), New<Div>(), share})});
    }
    static Handle<ImgBtn> Button(Dep<Handle<Draw::Texture>> icon, Dep<bool> enabled, Action click) {
        return New<ImgBtn>()->Icon(std::move(icon))->Enabled(std::move(enabled))->OnClick(std::move(click));
    }

    // A page that is loaded again has new objects for the same items.
    static auto IsSame(const Item& item) {
        return [item](const Item& other) { return IsSameItem(*other, *item); };
    }
    Handle<UI::Widget> MakeSelector(const Item& item) {
        auto icon = Computed(selected, [item](const Array<Item>& now) {
            if (now.IsEmpty()) return Assets::Save.Get();
            return std::ranges::any_of(now, IsSame(item)) ? Assets::CheckboxOn.Get() : Assets::CheckboxOff.Get();
        });
        return Button(icon, target.kind != ItemType::Room, [=, this] {
            auto items = selected.Get().Items();
            if (std::erase_if(items, IsSame(item)) == 0) items.push_back(item);
            selected.Set(std::move(items));
        });
    }

    // Rooms have no source in their record: they exist only on the server that lists them.
    String FindAddress(const Core::IItem& item) const {
        auto server = target.source.As<Clients::CustomServerClient>();
        return target.kind == ItemType::Room && server ? server->address : item.Source();
    }

    Handle<UI::Widget> MakeCollectionButtons(const Item& item, const Handle<Clients::CollectionClient>& collection) {
        auto move = [=, this](int direction) {
            collection->Move(*item, target.queries, direction);
            return Reload();
        };
        bool canMove = !Clients::CollectionSearch::IsShuffled(target.queries);
        return New<Rows>()->Width(60)->Children({
            Button(Assets::XMark.Get(), true, [=, this] { return Remove(item, collection->id); }),
            Button(Assets::AngleUp.Get(), canMove, [=] { return move(-1); }),
            Button(Assets::AngleDown.Get(), canMove, [=] { return move(1); }),
            Button(Assets::Refresh.Get(), item->CanUpdate(), [=, this] {
                auto update = [item, source = target.source] { return UpdateItems(Ref(Items{item}), source); };
                Routing::StepChain(router).Step(update).CompleteAndBackTo(id);
            }),
        });
    }
    Task<> Remove(Item item, String id) {
        auto question = [item] { return I18n::Routes.Server.Lists.DeleteConfirmation.Description(I18n::Text(item->Title())); };
        if (!co_await router->ShowConfirmation(question, token)) co_return;
        Storage::CollectionDataStore(id).Remove(*item);
        co_await Reload();
    }

    // ---- Saving several items ----

    Handle<UI::Widget> MakeSaveButton() {
        auto count = Computed(selected, [](const Array<Item>& now) { return now.Size(); });
        auto words = Computed({count, I18n::Update()}, [count] {
            return Join(I18n::Common.Save.Value(), I18n::Texts.SeparatorSpace.Value(), I18n::Texts.SeparatorParenthesisLeft.Value(),
                ToText(count.Get()), I18n::Texts.SeparatorParenthesisRight.Value());
        });
        // Made anew each time, since it may appear over the icon that has just been pressed.
        auto button = Computed(Computed(count, [](int now) { return now > 0; }), [=, this](bool isShown) -> UI::Widgets {
            if (!isShown) return std::vector<Handle<UI::Widget>>();
            return {MakeButton(Assets::Save, words, IgnoreDoubleTap([this] { SaveSelected(); }))};
        });
        return New<Div>()->Transform({1, 0}, {1, 0}, {-320, 60}, {-80, 120})->ChildrenReactive(button);
    }
    void SaveSelected() {
        if (selected.Get().IsEmpty()) return;
        auto save = [items = selected, source = target.source] {
            return SaveItems(AppData::Collections::GetFavoriteCollection(), items, source);
        };
        Routing::StepChain(router).Step([kind = target.kind] { return ChooseCollection(kind); })
            .CompleteAndBackTo(id, [=, this] { Routing::StepChain(router).Step(save).CompleteAndBackTo(id); });
    }

    // ---- Summary and buttons over the list ----

    void OpenList(Clients::Queries queries) const {
        ListTarget other{target.kind, target.source, std::move(queries), Ref(0), target.onItem};
        router->Push([other] { return ItemList(other); });
    }

    // Has the header's background, since the list scrolls behind it.
    Handle<UI::Widget> MakeSummary(const Dep<String>& summary) {
        auto clear = [this] {
            OpenList({});
            router->Remove(id);
        };
        return New<Div>()->Transform({0, 1}, {1, 1}, {0, -60})->Children({
            New<Bg>()->Color(Theme::Main::Surface)->Transform({-0.25f, 0}, {1.25f, 1}),
            New<ImgLblBtn>()->Icon(Assets::XMark.Get())->Title(summary)->OnClick(clear),
        });
    }

    Handle<UI::Widget> MakeListButtons() {
        auto canSearch = Computed(forms, [](const Array<Shared<ServerForm>>& now) { return !now.IsNull(); });
        auto scroll = [this](int page) {
            layout->ScrollV()->ScrollTo(list->GetPageOffset(page));
            list->Update();  // if it is at an end already, retries a page that has failed to load
        };
        auto server = target.source.As<Clients::CustomServerClient>();
        return New<Rows>()->Cross(UI::Alignment::End)->Children({
            Button(Assets::Share.Get(), bool(server), [=, this] { ShareList(server->address); }),
            Button(Assets::AnglesUp.Get(), true, [=, this] { target.page.Get() == 0 ? scroll(-1) : GoTo(0); }),
            Button(Assets::AngleUp.Get(), true, [=, this] { scroll(target.page.Get() - 1); }),
            Button(Assets::Hashtag.Get(), true, [this] { Jump(); }),
            Button(Assets::AngleDown.Get(), true, [=, this] { scroll(target.page.Get() + 1); }),
            Button(Assets::AnglesDown.Get(), true, [=, this] {
                bool isFurther = pageCount.Get() > 0 && target.page.Get() + 1 != pageCount.Get();
                isFurther ? GoTo(pageCount.Get() - 1) : scroll(INT32_MAX);
            }),
            Button(Assets::Search.Get(), canSearch, [this] { SearchAgain(); }),
        });
    }

    void GoTo(int page) {
        if (list->HasPage(page)) return layout->ScrollV()->ScrollTo(list->GetPageOffset(page));
        target.page.Set(page);
        layout->Refresh();
    }
    void Jump() {
        Routing::StepResult<int> chosen;
        int count = IsEndless() ? list->PageRange().second + 1 : pageCount.Get();
        Routing::StepChain(router).Step([=, page = target.page.Value()] { return JumpToPage(page, count); }, chosen)
            .CompleteAndBackTo(id, [=, this] { GoTo(chosen.Value()); });
    }
    void SearchAgain() {
        Routing::StepResult<ServerFormData> result;
        auto search = [content = FormsContent{forms.Value(), target.queries, target.source}, quick = quickSearchValues] {
            return Search(content, quick);
        };
        Routing::StepChain(router).Step(search, result).Complete([=, this] { OpenList(result.Value().values); });
    }
    void ShareList(const String& address) {
        ServerFormData link{target.queries, {}};
        link.values.Set("page", ToText(target.page.Get()));
        Loop::SetClipboard(Join(ServerItemList::GetShareLink(target.kind, address), "?", link.SerializedValues()).ToStd());
        auto text = I18n::ForKind(target.kind, I18n::Routes.Server.Lists, [](auto& texts) { return texts.ShareSuccess.Title; });
        router->ShowSuccess([text] { return text; });
    }
};

}  // namespace

void FollowSource(Routing::Route& screen, const Source& source, Action onChange) {
    if (auto server = source.As<Clients::CustomServerClient>()) {
        screen.OnReactivated([=, &screen, choices = server->GetUrl("", {})] {
            if (server->GetUrl("", {}) != choices) screen.layout->Refresh();
        });
    }
    auto collection = source.As<Clients::CollectionClient>();
    if (!collection) return;
    auto seenChanges = std::make_shared<int>(collection->store.CountChanges());
    screen.OnReactivated([=] {
        int now = collection->store.CountChanges();
        if (std::exchange(*seenChanges, now) != now) onChange();
    });
}

Handle<Routing::Route> ItemList(ListTarget target) { return New<ItemListRoute>(std::move(target)); }

}  // namespace Vantrel::Routes
