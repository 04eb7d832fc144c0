// The member tables of records. Included by the .cpp files that define them, in the records' own namespace:
//
//     RECORDS(Tag, Vrl)                                                           for ordinary records
//     KINDS(Option, "type", ("slider", SliderOption), ("toggle", ToggleOption))   for a record with kinds, and for its kinds
//
// A record that is a template defines its table itself:
//
//     template <class T> const Json::RecordTable& Entry<T>::Table() { return Json::TableOf<Entry<T>>("Entry"); }
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Json/Record.h"
#include "Json/Type.h"

namespace Vantrel::Json {

struct RecordTable {
    struct Member {
        String name;         // as declared: UseSkin, UI
        std::string key;     // as documents write it: useSkin, ui
        std::string start;   // the key with its quotes and colon: "useSkin":
        uint64_t startWord;  // the first 8 bytes of that
        Need need;
        size_t offset;
        const Type* type;

        const void* In(const void* record) const { return static_cast<const std::byte*>(record) + offset; }
        void* In(void* record) const { return static_cast<std::byte*>(record) + offset; }
    };
    struct KindOfRecord {
        std::string text;
        const RecordTable& (*table)();
    };

    std::string name;
    std::vector<Member> members;
    uint64_t needed = 0;  // the members whose key must be there, as bits
    int itemMember = -1;  // the index of the member that tells the kind of the record's items, or -1
    std::shared_ptr<void> (*make)() = nullptr;
    String (*check)(const void* record) = nullptr;  // the record's own rule

    // Only for a record with kinds. The key names the kind; it is null if the kind is known from elsewhere.
    std::vector<KindOfRecord> kinds;
    const char* kindKey = nullptr;
    const RecordTable& (*kindOf)(const void* record) = nullptr;
    // Only for a kind: the record that it is a kind of.
    const RecordTable& (*base)() = nullptr;

    void Add(std::string_view key, Need need, size_t offset, const Type& type);
    // The index of a member, or -1.
    int Find(std::string_view key) const;
    // The table of this very record. If the record has kinds, that is its kind's table.
    const RecordTable& ActualOf(const void* record) const;
    // The text that names a kind in documents.
    const std::string& TextOf(const RecordTable& kind) const;
};

// Collects the members that a record lists.
template <class T> class MemberCollector {
public:
    explicit MemberCollector(RecordTable& table) : table_(table) {}
    template <class Owner, class M> void operator()(const char* key, M Owner::*member, Need need) {
        auto offset = reinterpret_cast<const std::byte*>(&(sample_.*member)) - reinterpret_cast<const std::byte*>(&sample_);
        table_.Add(key, need, offset, TypeOf<M>);
        hasOpenItems_ |= NeedsItemType<M> && need.items < 0;
    }
    // Catches a record that leaves the kind of its items open without saying so. Otherwise only reading it would fail.
    void Check() const {
        if (hasOpenItems_ && table_.itemMember < 0 && !NeedsItemType<T>) {
            throw Error(table_.name + " leaves the kind of its items open without ITEMS_LEFT_OPEN");
        }
    }

private:
    bool hasOpenItems_ = false;
    RecordTable& table_;
    const T sample_{};
};

template <class T> const RecordTable& TableOf(std::string_view name) {
    [[clang::no_destroy]] static const RecordTable table = [name] {
        RecordTable made;
        made.name = name.substr(name.rfind(':') + 1);
        MemberCollector<T> members(made);
        if constexpr (requires { typename T::Kinds; }) {
            T::Kinds::ListMembers(members);
            made.base = T::Kinds::Table;
        }
        T::ListMembers(members);
        members.Check();
        made.make = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
        if constexpr (requires(const T& record) { record.GetValidationResult(); }) {
            made.check = [](const void* record) { return static_cast<const T*>(record)->GetValidationResult(); };
        }
        return made;
    }();
    return table;
}

template <class T> const RecordTable& TableOfKinds(const char* key, std::vector<RecordTable::KindOfRecord> kinds) {
    [[clang::no_destroy]] static const RecordTable table = [&] {
        RecordTable made;
        made.kindKey = key;
        made.kinds = std::move(kinds);
        made.kindOf = [](const void* record) -> const RecordTable& { return static_cast<const T*>(record)->KindTable(); };
        return made;
    }();
    return table;
}

}  // namespace Vantrel::Json

#define RECORDS(...) FOR_EACH(RECORD_TABLE, __VA_ARGS__)
#define RECORD_TABLE(Name) \
    const ::Vantrel::Json::RecordTable& Name::Table() { return ::Vantrel::Json::TableOf<Name>(#Name); }

#define KINDS(Base, key, ...)                                                                           \
    FOR_EACH(KIND_TABLE, __VA_ARGS__)                                                                   \
    const ::Vantrel::Json::RecordTable& Base::Table() {                                                 \
        static const auto& table = ::Vantrel::Json::TableOfKinds<Base>(                                 \
            key, {FOR_EACH(KIND_ENTRY, __VA_ARGS__)});                                                  \
        return table;                                                                                   \
    }
#define KIND_TABLE(row) KIND_TABLE_OF row
#define KIND_TABLE_OF(text, Name) RECORD_TABLE(Name)
#define KIND_ENTRY(row) KIND_ENTRY_OF row
#define KIND_ENTRY_OF(text, Name) {text, Name::Table},
