// Small things that the sections of an item's screen share.
#pragma once
#include "Core/Item.h"
#include "Details/PageCache.h"
#include "Details/Sections.h"
#include "Reactivity/Loader.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Routes {

using WidgetList = std::vector<Handle<UI::Widget>>;

WidgetList MakeWaiting(const Dep<String>& text);  // a loading ring and a text
Handle<UI::Widget> MakeFailure();                 // a cross
Handle<UI::Widget> MakeNote(Dep<String> text);    // says that there is nothing to show
Handle<UI::Widget> MakeMoreButton(Action showAll);

// The author of a comment, or the player of a record, as shown to the user. Blocked ones show only placeholders.
struct AuthorView {
    Dep<bool> isBlacklisted;
    Dep<String> name;
    Dep<String> handle;  // null when it is not known
    Dep<Array<Shared<Core::Tag>>> tags;
};
AuthorView ViewAuthor(std::function<const Core::IHasAuthor&()> get);
template <class Entry> AuthorView ViewAuthor(const Shared<Entry>& entry) {
    return ViewAuthor([entry]() -> const Core::IHasAuthor& { return *entry; });
}
// A server's text in the current language, or "-" if the author is blocked.
Dep<String> TextUnless(const Dep<bool>& isBlacklisted, const String& text);

// The row of buttons below a page of a list.
struct Pager {
    int page, count;
    bool hasEnd, hasNext;
    int last;
    Handler<int> goTo;
};
Handle<UI::Widget> MakePager(const Pager& pager, const Routing::Route& route);

// A list that shows one page at a time.
template <class Item> class PagedList : public Owner {
public:
    using Answer = typename PageCache<Item>::Answer;
    using Fetch = std::function<Task<Answer>(Clients::Page page, Web::RequestConfig config)>;
    PagedList(const ItemPage& page, Fetch fetch)
        : page_(page), loader_([=, this](CancellationToken token) { return LoadPage(fetch, token); }, isLoading, page.route->token) {}

    Ref<bool> isLoading{false};
    PageCache<Item> cache;

    void Load() { loader_.Load(); }
    void Cancel() { loader_.Cancel(); }

    template <class MakeItem> WidgetList MakeWidgets(const Dep<String>& emptyNote, const MakeItem& makeItem) {
        if (isLoading.Value()) return MakeWaiting(loading_);
        auto* answer = cache.Current();
        if (!answer) return {MakeFailure()};
        WidgetList widgets;
        for (auto& item : answer->items) widgets.push_back(makeItem(item));
        if (widgets.empty()) widgets.push_back(MakeNote(emptyNote));
        auto goTo = [this](int page) {
            page_.showSection();
            cache.page = page;
            Load();
        };
        widgets.push_back(MakePager(
            {cache.page, cache.Count(), cache.HasEnd(), cache.HasNext(), cache.FindLast(), goTo}, *page_.route));
        return widgets;
    }

private:
    // If the page no longer exists, since its last item was removed, loads the one that is the last now.
    Task<> LoadPage(Fetch fetch, CancellationToken token) {
        co_await FetchCurrent(fetch, token);
        if (cache.GoBackToLast()) co_await FetchCurrent(fetch, token);
    }
    Task<> FetchCurrent(Fetch fetch, CancellationToken token) {
        if (cache.Current()) co_return;
        Answer answer = co_await fetch(cache.GetRequest(), {.loading = loading_, .token = token, .router = page_.route->router});
        token.ThrowIfCancelled();
        cache.Add(std::move(answer));
    }

    ItemPage page_;
    Ref<String> loading_{String("")};
    Loader loader_;
};

// A section that first shows the few entries that its source has put on top. A button then shows all, page by page.
template <class Summary, class Item> class SummarySection : public UI::CompositeWidget {
public:
    explicit SummarySection(const ItemPage& shownOn)
        : page(shownOn), list(New<PagedList<Item>>(page, [this](Clients::Page wanted, Web::RequestConfig config) {
              return FetchPage(wanted, config);
          })),
          loader([this](CancellationToken token) { return Load(token); }, isLoading, page.route->token) {
        height = UI::Size::Preferred;
    }

protected:
    using Answer = typename PagedList<Item>::Answer;
    virtual Task<Shared<Summary>> FetchSummary(Web::RequestConfig config) = 0;
    virtual Task<Answer> FetchPage(Clients::Page wanted, Web::RequestConfig config) = 0;

    // To be called once, in Setup.
    void LoadWhileMounted() {
        OnMounted([this] { loader.Load(); });
        OnUnmount([this] {
            loader.Cancel();
            list->Cancel();
        });
    }
    template <class MakeItem>
    WidgetList MakeTopItems(const Array<Shared<Item>>& topItems, const Dep<String>& emptyNote, const MakeItem& makeItem) {
        if (topItems.IsEmpty()) return {MakeNote(emptyNote)};
        WidgetList widgets;
        for (auto& item : topItems) widgets.push_back(makeItem(item));
        widgets.push_back(MakeMoreButton([this] {
            page.showSection();
            isListShown.Set(true);
            list->Load();
        }));
        return widgets;
    }

    ItemPage page;
    Ref<bool> isLoading{false}, isListShown{false};
    Ref<String> loading{String("")};
    Shared<Summary> summary;  // null until it is loaded
    Handle<PagedList<Item>> list;
    Loader loader;

private:
    Task<> Load(CancellationToken token) {
        summary = nullptr;
        auto answer = co_await FetchSummary({.loading = loading, .token = token, .router = page.route->router});
        token.ThrowIfCancelled();
        summary = answer;
    }
};

}  // namespace Vantrel::Routes
