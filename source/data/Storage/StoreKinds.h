// The kinds of Store: how each value is written, and what counts as its default.
//
//     JsonStore<T>             a record, or none                          the record's document
//     ListStore<T>             a list that grows in place                 {"value":[...]}
//     ArrayStore<T>            an array that is replaced as a whole       {"value":[...]}
//     DictionaryStore<T>       values by name, in order                   {"value":[{"key":...,"value":...},...]}
//
// These four are empty by default. The fifth holds one choice and is given its default. Its format depends on the type:
//
//     ConfigurationStore<T>    a flag, a number or a text                 {"value":...}
//                              a record                                   the record's document
//                              a member of an enumeration                 its text, and nothing else
#pragma once
#include "Json/Json.h"
#include "Json/RecordTable.h"
#include "Json/Validator.h"
#include "Storage/Store.h"
#include "base/SameValue.h"

namespace Vantrel::Storage {

// Drops invalid elements one by one, so that a single one does not make the whole list unreadable.
template <class T> void DropInvalid(std::vector<T>& items) {
    std::erase_if(items, [](const T& item) { return !Validator::IsValid(item); });
}

template <class T> class JsonStore final : public Store<Shared<T>> {
public:
    explicit JsonStore(std::string path) : Store<Shared<T>>(std::move(path), nullptr) {}

protected:
    Shared<T> DefaultValue() const override { return nullptr; }
    std::string Serialize(const Shared<T>& value) const override { return Json::Serialize(value); }
    Shared<T> Deserialize(std::string_view bytes) const override {
        return Validator::Validate(Json::Deserialize<T>(bytes));
    }
    bool IsDefault(const Shared<T>& value) const override { return value.IsNull(); }
};

// Container is a List or an Array.
template <class Container> class ContainerStore : public Store<Container> {
public:
    explicit ContainerStore(std::string path, Unreadable whenUnreadable = Unreadable::Replace)
        : Store<Container>(std::move(path), Empty(), whenUnreadable) {}

protected:
    using Items = std::vector<typename Container::value_type>;
    static Container Empty() { return Container(Items()); }

    Container DefaultValue() const override { return Empty(); }
    std::string Serialize(const Container& value) const override { return Json::SerializeWrapped(value); }
    Container Deserialize(std::string_view bytes) const override {
        Items items = Validator::Validate(Json::DeserializeWrapped<Container>(bytes)).Items();
        DropInvalid(items);
        return Container(std::move(items));
    }
    bool IsDefault(const Container& value) const override { return value.Items().empty(); }
};
template <class T> using ListStore = ContainerStore<List<T>>;
template <class T> using ArrayStore = ContainerStore<Array<T>>;

template <class T> struct DictionaryEntry {
    using Value = std::conditional_t<Json::IsRecord<T>, Shared<T>, T>;
    RECORD(DictionaryEntry, (String, key, Present), (Value, value, Present))
};
template <class T> const Json::RecordTable& DictionaryEntry<T>::Table() {
    return Json::TableOf<DictionaryEntry<T>>("DictionaryEntry");
}

template <class T> Array<DictionaryEntry<T>> ToEntries(const OrderedMap<String, T>& dictionary) {
    std::vector<DictionaryEntry<T>> entries;
    for (auto& [key, value] : dictionary) entries.push_back({key, value});
    return entries;
}

template <class T> class DictionaryStore final : public Store<OrderedMap<String, T>> {
public:
    using Dictionary = OrderedMap<String, T>;
    explicit DictionaryStore(std::string path) : Store<Dictionary>(std::move(path), {}) {}

protected:
    Dictionary DefaultValue() const override { return {}; }
    std::string Serialize(const Dictionary& value) const override { return Json::SerializeWrapped(ToEntries(value)); }
    Dictionary Deserialize(std::string_view bytes) const override {
        Dictionary dictionary;
        for (auto& entry : Json::DeserializeWrapped<Array<DictionaryEntry<T>>>(bytes)) {
            if (entry.key.IsNull()) throw ValidationException("An entry has no key");
            if (!Validator::IsValid(entry.value)) continue;
            if constexpr (Json::IsRecord<T>) dictionary.Set(entry.key, *entry.value);
            else dictionary.Set(entry.key, entry.value);
        }
        return dictionary;
    }
    bool IsDefault(const Dictionary& value) const override { return value.IsEmpty(); }
};

template <class T> class ConfigurationStore : public Store<T> {
public:
    // `kind` is the ItemType for records that do not say which kind of items they hold (ITEMS_LEFT_OPEN).
    ConfigurationStore(T defaultValue, std::string path, int kind = -1)
        : Store<T>(std::move(path), defaultValue), defaultValue_(std::move(defaultValue)), kind_(kind) {}

protected:
    T DefaultValue() const override { return defaultValue_; }
    bool IsDefault(const T& value) const override { return SameValue(defaultValue_, value); }
    std::string Serialize(const T& value) const override {
        if constexpr (std::is_enum_v<T>) return DescribeEnumeration(value).TextOf(int32_t(value)).ToStd();
        else if constexpr (Json::IsRecord<T>) return Json::Serialize(value);
        else return Json::SerializeWrapped(value);
    }
    T Deserialize(std::string_view bytes) const override {
        if constexpr (std::is_enum_v<T>) return T(DescribeEnumeration(T()).FromText(bytes));
        else if constexpr (Json::IsRecord<T>) return *Validator::Validate(Json::Deserialize<T>(bytes, kind_));
        else return Validator::Validate(Json::DeserializeWrapped<T>(bytes));
    }

private:
    T defaultValue_;
    int kind_;
};

}  // namespace Vantrel::Storage
