// A stored list that the user adds to and puts in order, with a reactive copy of it.
#pragma once
#include "Storage/StoreKinds.h"
#include "base/Limits.h"
#include "text/Characters.h"

namespace Vantrel::AppData {

template <class T> class UserList {
public:
    using Items = Array<Shared<T>>;
    using Store = Storage::ListStore<Shared<T>>;

    // Loads the store.
    explicit UserList(std::unique_ptr<Store> store) : store_(std::move(store)) {
        store_->Load();
        value_ = Ref<Items>(store_->data.Items());
    }

    Dep<Items> Value() const { return value_; }  // a new array after each change
    bool IsUnreadable() const { return store_->IsUnreadable(); }

    // An index outside the array throws, and changes nothing.
    void Add(Shared<T> item) {
        store_->data.Items().push_back(Shorten(*item));
        Save();
    }
    void Replace(int index, Shared<T> item) {
        store_->data[index] = Shorten(*item);
        Save();
    }
    void RemoveAt(int index) {
        (void)store_->data[index];
        store_->data.Items().erase(store_->data.begin() + index);
        Save();
    }
    // Swaps the item with the one `direction` places further on; does nothing if there is none.
    void Move(int index, int direction) {
        int target = index + direction;
        if (target < 0 || target >= store_->data.Size()) return;
        std::swap(store_->data[index], store_->data[target]);
        Save();
    }
    // Replaces each item for which `isMeant` is true with `change(item)`.
    template <class IsMeant, class Change> void ReplaceWhere(IsMeant isMeant, Change change) {
        bool isChanged = false;
        for (auto& item : store_->data) {
            if (!isMeant(*item)) continue;
            auto before = std::exchange(item, Shorten(change(*item)));
            isChanged |= item != before;
        }
        if (isChanged) Save();
    }

    void Save() {
        store_->Save();
        value_.Set(store_->data.Items());
    }
    Task<> Finish() const { return store_->Finish(); }

private:
    // Servers and packages choose their own names, and every start has to read them, so long ones are shortened.
    static T Shorten(T item) {
        auto shorten = [](String& text, const Limit& limit) {
            if (!text.IsNull()) text = Text::Shorten(text, limit.most);
        };
        shorten(item.name, Limits::TitleLetters);
        shorten(item.description, Limits::DescriptionLetters);
        return item;
    }

    std::unique_ptr<Store> store_;
    Ref<Items> value_;
};

}  // namespace Vantrel::AppData
