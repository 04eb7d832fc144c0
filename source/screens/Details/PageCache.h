// The pages of a list that have been fetched so far. Some sources count their pages; others return a cursor with each page,
// by which the next one is requested, and never say how many there are.
#pragma once
#include <map>

#include "Clients/ServerClient.h"

namespace Vantrel::Routes {

template <class Item> class PageCache {
public:
    struct Answer {
        int32_t pageCount;  // negative for a list without an end
        String cursor;      // of the next page of such a list; null where there is none
        Array<Shared<Item>> items;
    };

    int page = 0;  // the current one

    const Answer* Current() const { return Find(page); }
    // The request for the current page.
    Clients::Page GetRequest() const {
        auto* previous = HasEnd() ? nullptr : Find(page - 1);
        return {page, previous ? previous->cursor : String()};
    }
    // If the source has switched between counted pages and cursors, the list starts over with this answer as its first page.
    void Add(Answer answer) {
        if ((answer.pageCount >= 0) != HasEnd()) Clear();
        count_ = answer.pageCount;
        pages_.insert_or_assign(page, std::move(answer));
    }
    // If the current page is past the end, makes the last one current and returns true.
    bool GoBackToLast() {
        int last = HasEnd() ? std::max(count_ - 1, 0) : page;
        return std::exchange(page, std::min(page, last)) > last;
    }
    // After a change of the list, which has moved the items of other pages. Those before the current one are kept if they
    // have the cursors that lead to it.
    void ForgetChanged() { pages_.erase(HasEnd() ? pages_.begin() : pages_.lower_bound(page), pages_.end()); }
    void Clear() {
        pages_.clear();
        page = 0;
    }

    bool HasEnd() const { return count_ >= 0; }
    // The number of pages that the user can jump to.
    int Count() const { return HasEnd() ? count_ : LoadedCount(); }
    bool HasNext() const {
        if (HasEnd()) return page < count_ - 1;
        return Find(page + 1) || (Current() && !Current()->cursor.IsNull());
    }
    // The last page; if that is not known yet, the first that is not loaded.
    int FindLast() const {
        if (HasEnd()) return count_ - 1;
        auto* last = Find(LoadedCount() - 1);
        return last && !last->cursor.IsNull() ? LoadedCount() : LoadedCount() - 1;
    }

private:
    const Answer* Find(int number) const {
        auto found = pages_.find(number);
        return found == pages_.end() ? nullptr : &found->second;
    }
    int LoadedCount() const { return static_cast<int>(pages_.size()); }

    std::map<int, Answer> pages_;
    int count_ = 0;
};

}  // namespace Vantrel::Routes
