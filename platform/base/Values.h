// The handles that data records are made of: shared, immutable (except List), nullable, and cheap to copy.
// Following a null handle or reading past an end throws an ordinary error, in release builds too.
#pragma once
#include <initializer_list>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/Error.h"
#include "base/String.h"

namespace Vantrel {

// A shared array that never changes. Two arrays are equal only when they are the same array: a rebuilt one always counts
// as a change. An edit makes a new array (Extensions/ArrayExtensions.h).
template <class T> class Array {
public:
    using value_type = T;

    Array() = default;
    Array(std::nullptr_t) {}
    Array(std::vector<T> items) : items_(std::make_shared<const std::vector<T>>(std::move(items))) {}
    Array(std::initializer_list<T> items) : Array(std::vector<T>(items)) {}

    bool IsNull() const { return !items_; }
    const std::vector<T>& Items() const {
        if (!items_) throw NullError("array");
        return *items_;
    }
    int Size() const { return static_cast<int>(Items().size()); }
    bool IsEmpty() const { return Items().empty(); }
    std::vector<T>::const_reference operator[](int64_t index) const {
        if (index < 0 || index >= Size()) throw RangeError("array index " + std::to_string(index));
        return (*items_)[index];
    }
    auto begin() const { return Items().begin(); }
    auto end() const { return Items().end(); }

    friend bool operator==(const Array& a, const Array& b) { return a.items_ == b.items_; }
    size_t Hash() const { return std::hash<const void*>()(items_.get()); }

private:
    std::shared_ptr<const std::vector<T>> items_;
};

// A shared constant record. Two are equal when both are null or their records are equal (a polymorphic record compares
// its exact type first).
template <class T> class Shared {
public:
    Shared() = default;
    Shared(std::nullptr_t) {}
    Shared(T record) : record_(std::make_shared<const T>(std::move(record))) {}
    Shared(std::shared_ptr<const T> record) : record_(std::move(record)) {}
    template <class U> requires(std::derived_from<U, T> && !std::same_as<U, T>)
    Shared(const Shared<U>& other) : record_(other.Pointer()) {}
    template <class U> requires(std::derived_from<U, T> && !std::same_as<U, T>)
    Shared(U record) : record_(std::make_shared<const U>(std::move(record))) {}

    bool IsNull() const { return !record_; }
    explicit operator bool() const { return !IsNull(); }
    const T& operator*() const {
        if (!record_) throw NullError("record");
        return *record_;
    }
    const T* operator->() const { return &**this; }
    const std::shared_ptr<const T>& Pointer() const { return record_; }
    // The record as a derived type; null if it is of another type.
    template <class U> Shared<U> As() const { return Shared<U>(std::dynamic_pointer_cast<const U>(record_)); }

    friend bool operator==(const Shared& a, const Shared& b) {
        return a.record_ == b.record_ || (a.record_ && b.record_ && *a.record_ == *b.record_);
    }

private:
    std::shared_ptr<const T> record_;
};

// A nullable value that is stored in place, without an allocation of its own: large documents hold hundreds of
// thousands. Used like a Shared.
template <class T> class Nullable {
public:
    Nullable() = default;
    Nullable(std::nullptr_t) {}
    Nullable(T value) : value_(std::move(value)), isNull_(false) {}

    bool IsNull() const { return isNull_; }
    explicit operator bool() const { return !IsNull(); }
    const T& operator*() const {
        if (isNull_) throw NullError("value");
        return value_;
    }
    const T* operator->() const { return &**this; }
    // Starts a new value in place, for the caller to fill in.
    T& Renew() {
        if (!isNull_) value_ = T{};
        isNull_ = false;
        return value_;
    }

    friend bool operator==(const Nullable& a, const Nullable& b) {
        return a.isNull_ == b.isNull_ && (a.isNull_ || a.value_ == b.value_);
    }

private:
    T value_{};
    bool isNull_ = true;
};

// Shared bytes: the content of a file, a picture, a sound.
using Bytes = Shared<std::string>;

// A shared list that is edited in place, for the few places that need one. Equal only to itself.
template <class T> class List {
public:
    using value_type = T;

    List() = default;
    List(std::nullptr_t) {}
    List(std::vector<T> items) : items_(std::make_shared<std::vector<T>>(std::move(items))) {}
    List(std::initializer_list<T> items) : List(std::vector<T>(items)) {}

    bool IsNull() const { return !items_; }
    std::vector<T>& Items() const {
        if (!items_) throw NullError("list");
        return *items_;
    }
    int Size() const { return static_cast<int>(Items().size()); }
    T& operator[](int64_t index) const {
        if (index < 0 || index >= Size()) throw RangeError("list index " + std::to_string(index));
        return (*items_)[index];
    }
    auto begin() const { return Items().begin(); }
    auto end() const { return Items().end(); }

    friend bool operator==(const List& a, const List& b) { return a.items_ == b.items_; }
    size_t Hash() const { return std::hash<const void*>()(items_.get()); }

private:
    std::shared_ptr<std::vector<T>> items_;
};

// A map that iterates in the order of insertion; an overwritten key keeps its place. Query strings and server documents
// rely on that order.
template <class K, class V> class OrderedMap {
public:
    using Entry = std::pair<K, V>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Entry> entries) {
        for (auto& [key, value] : entries) Set(key, value);
    }

    int Size() const { return static_cast<int>(entries_.size()); }
    bool IsEmpty() const { return entries_.empty(); }
    const V* Find(const K& key) const {
        auto place = places_.find(key);
        return place == places_.end() ? nullptr : &entries_[place->second].second;
    }
    V* Find(const K& key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
    bool Has(const K& key) const { return places_.contains(key); }
    const V& operator[](const K& key) const {
        if (const V* value = Find(key)) return *value;
        throw RangeError("map key");
    }
    void Set(K key, V value) {
        auto [place, isNew] = places_.try_emplace(key, entries_.size());
        if (isNew) entries_.emplace_back(std::move(key), std::move(value));
        else entries_[place->second].second = std::move(value);
    }
    bool Remove(const K& key) {
        auto place = places_.find(key);
        if (place == places_.end()) return false;
        size_t index = place->second;
        places_.erase(place);
        entries_.erase(entries_.begin() + static_cast<ptrdiff_t>(index));
        for (auto& [other, position] : places_) {
            if (position > index) --position;
        }
        return true;
    }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }

    friend bool operator==(const OrderedMap& a, const OrderedMap& b) { return a.entries_ == b.entries_; }

private:
    std::vector<Entry> entries_;
    std::unordered_map<K, size_t> places_;
};

}  // namespace Vantrel

template <class T> struct std::hash<Vantrel::Array<T>> {
    size_t operator()(const Vantrel::Array<T>& array) const { return array.Hash(); }
};
