// Declaring the records that documents are made of. A record is a plain struct, and its members are one table: type, name
// (which is also the JSON key), whether a document needs it, and the default where there is one.
//
//     // Bucket.h: a range of judgments, as the result screen shows it.
//     struct Bucket {
//         RECORD(Bucket,
//             (Array<Shared<Sprite>>, sprites, Needed),
//             (String, unit, Optional),
//             (float, scale, Optional, 1))
//         bool IsWide() const;
//     };
//
//     // Bucket.cpp
//     RECORDS(Bucket, Sprite)
//
// That is all. Such a record can be read and written (Json/Json.h), checked (Json/Validator.h), compared, hashed and printed
// (ToText). It is constructed like any struct: Bucket{.unit = "ms"}. The code for all this is compiled only in the .cpp,
// which includes Json/RecordTable.h.
//
//     Needed     the key must be there, and its value must not be null
//     Present    the key must be there, its value may be null
//     Optional   the key may be missing: the member then has its default
//
// A check of the record includes the values of its members, and no element of an array may be null. A record may add a rule
// of its own: String GetValidationResult() const, which returns null or the fault (".Def is out of range").
//
// A String, an Array, a List and a Shared record may be null; numbers and flags never are. Nullable is like Shared, but
// without an allocation for each record; it is meant for records that large documents hold by the hundred thousand. A type
// with a comma needs an alias here.
//
// Records of several kinds, told apart by a key:
//
//     struct Message {                                     struct TextMessage : Message {
//         RECORD_WITH_KINDS(Message,                           RECORD_KIND(TextMessage,
//             (String, userId, Present))                           (String, value, Needed))
//     };                                                   };
//
//     KINDS(Message, "type", ("quick", QuickMessage), ("text", TextMessage))   // in the .cpp, instead of RECORDS
//
// Such a record is constructed from the members that all kinds have and from its own; either may be left out:
//
//     TextMessage({.userId = "ann"}, {.value = "Hello"})
//
// A kind may have the key as a member of its own (Needed.Decisive()). That keeps the text, so a kind can have several texts.
//
// Documents do not say of which kind an item is. A member of the record around it does (Needed.Of, Needed.OfItems), or the
// record leaves the kind open, with ITEMS_LEFT_OPEN(Name) before its members: then it is read with an ItemType.
#pragma once
#include <concepts>
#include <cstddef>
#include <functional>
#include <utility>

#include "base/String.h"
#include "base/Values.h"

namespace Vantrel::Json {

struct Need {
    bool hasKey, hasValue;
    bool isChecked = true, isPassedOn = false, isDecisive = false, namesItems = false;
    int items = -1;

    // The validator does not look into this member. The record's own rule may do so.
    constexpr Need Unchecked() const {
        Need need = *this;
        need.isChecked = false;
        return need;
    }
    // For content that others have written and the document only passes on. Whatever cannot be read is left out: the member
    // keeps its default, and an element of an array is null. Whoever uses the rest has to check it.
    constexpr Need PassedOn() const {
        Need need = Unchecked();
        need.isPassedOn = true;
        return need;
    }
    // Decides how other members are read. If a document repeats it, the first one counts.
    constexpr Need Decisive() const {
        Need need = *this;
        need.isDecisive = true;
        return need;
    }
    // Items within this member are of that ItemType.
    constexpr Need Of(auto kind) const {
        Need need = *this;
        need.items = static_cast<int>(kind);
        return need;
    }
    // This member is an ItemType: the kind of the items in the same record.
    constexpr Need OfItems() const {
        Need need = Decisive();
        need.namesItems = true;
        return need;
    }
};
inline constexpr Need Needed{true, true}, Present{true, false}, Optional{false, false};

struct RecordTable;

// Two records are equal when they are of the same kind and every member is equal: texts and records by content, arrays and
// lists only when they are the same one.
bool AreEqual(const RecordTable& tableA, const void* a, const RecordTable& tableB, const void* b);
size_t GetHash(const RecordTable& table, const void* record);
// Bucket { Sprites = [..], Unit = ms }
String GetText(const RecordTable& table, const void* record);

template <class T> concept IsRecord = requires(const T& record) { record.KindTable(); };

// Whether a document of this type leaves the kind of its items open.
template <class T> inline constexpr bool NeedsItemType = requires { requires std::same_as<typename T::LeavesItemsOpen, T>; };
template <template <class> class Handle, class T> inline constexpr bool NeedsItemType<Handle<T>> = NeedsItemType<T>;
template <class T> inline constexpr bool NeedsItemType<OrderedMap<String, T>> = NeedsItemType<T>;

}  // namespace Vantrel::Json

#define RECORD(Name, ...) RECORD_BODY(, , Name, __VA_ARGS__)
#define ITEMS_LEFT_OPEN(Name) using LeavesItemsOpen = Name;

#define RECORD_KIND(Name, ...)                                                                                         \
    struct Own {                                                                                                       \
        __VA_OPT__(FOR_EACH(RECORD_MEMBER, __VA_ARGS__))                                                               \
    };                                                                                                                 \
    Name() = default;                                                                                                  \
    explicit Name([[maybe_unused]] Own given) { __VA_OPT__(FOR_EACH(RECORD_TAKE, __VA_ARGS__)) }                       \
    explicit Name(Kinds::Common common) { TakeCommon(std::move(common)); }                                             \
    Name(Kinds::Common common, Own own) : Name(std::move(own)) { TakeCommon(std::move(common)); }                      \
    RECORD_BODY(, override, Name, __VA_ARGS__)
#define RECORD_WITH_KINDS(Name, ...)                                                                                   \
    using Kinds = Name;                                                                                                \
    struct Common {                                                                                                    \
        __VA_OPT__(FOR_EACH(RECORD_MEMBER, __VA_ARGS__))                                                               \
    };                                                                                                                 \
    void TakeCommon([[maybe_unused]] Common given) { __VA_OPT__(FOR_EACH(RECORD_TAKE, __VA_ARGS__)) }                  \
    virtual ~Name() = default;                                                                                         \
    RECORD_BODY(virtual, , Name, __VA_ARGS__)

#define RECORD_BODY(Virtual, Override, Name, ...)                                                                      \
    __VA_OPT__(FOR_EACH(RECORD_MEMBER, __VA_ARGS__))                                                               \
    static const ::Vantrel::Json::RecordTable& Table();                                                                \
    Virtual const ::Vantrel::Json::RecordTable& KindTable() const Override { return Table(); }                         \
    template <class Members> static void ListMembers([[maybe_unused]] Members& members) {                              \
        using ::Vantrel::Json::Needed, ::Vantrel::Json::Present, ::Vantrel::Json::Optional;                            \
        using Self [[maybe_unused]] = Name;                                                                            \
        __VA_OPT__(FOR_EACH(RECORD_ROW, __VA_ARGS__))                                                              \
    }                                                                                                                  \
    [[maybe_unused]] friend bool operator==(const Name& a, const Name& b) {                                            \
        return ::Vantrel::Json::AreEqual(a.KindTable(), &a, b.KindTable(), &b);                                        \
    }                                                                                                                  \
    [[maybe_unused]] friend ::Vantrel::String ToText(const Name& record) {                                             \
        return ::Vantrel::Json::GetText(record.KindTable(), &record);                                                  \
    }

#define RECORD_MEMBER(row) RECORD_MEMBER_OF row
#define RECORD_MEMBER_OF(Type, name, need, ...) Type name{__VA_ARGS__};
#define RECORD_TAKE(row) RECORD_TAKE_OF row
#define RECORD_TAKE_OF(Type, name, ...) name = std::move(given.name);
#define RECORD_ROW(row) RECORD_ROW_OF row
#define RECORD_ROW_OF(Type, name, need, ...) members(#name, &Self::name, need);

// Expands macro(item) for up to 80 items: five in each round, since every round scans the whole result again.
#define FOR_EACH(macro, ...) FOR_EACH_ROUNDS(FOR_EACH_1(macro, __VA_ARGS__))
#define FOR_EACH_1(macro, item, ...) macro(item) __VA_OPT__(FOR_EACH_2(macro, __VA_ARGS__))
#define FOR_EACH_2(macro, item, ...) macro(item) __VA_OPT__(FOR_EACH_3(macro, __VA_ARGS__))
#define FOR_EACH_3(macro, item, ...) macro(item) __VA_OPT__(FOR_EACH_4(macro, __VA_ARGS__))
#define FOR_EACH_4(macro, item, ...) macro(item) __VA_OPT__(FOR_EACH_5(macro, __VA_ARGS__))
#define FOR_EACH_5(macro, item, ...) macro(item) __VA_OPT__(FOR_EACH_NEXT FOR_EACH_PARENTHESES (macro, __VA_ARGS__))
#define FOR_EACH_NEXT() FOR_EACH_1
#define FOR_EACH_PARENTHESES ()
#define FOR_EACH_ROUNDS(...) FOR_EACH_ROUND(FOR_EACH_ROUND(FOR_EACH_ROUND(FOR_EACH_ROUND(__VA_ARGS__))))
#define FOR_EACH_ROUND(...) FOR_EACH_AGAIN(FOR_EACH_AGAIN(FOR_EACH_AGAIN(__VA_ARGS__)))
#define FOR_EACH_AGAIN(...) __VA_ARGS__

template <Vantrel::Json::IsRecord T> struct std::hash<T> {
    size_t operator()(const T& record) const { return Vantrel::Json::GetHash(record.KindTable(), &record); }
};
template <Vantrel::Json::IsRecord T> struct std::hash<Vantrel::Shared<T>> {
    size_t operator()(const Vantrel::Shared<T>& record) const { return record.IsNull() ? 0 : std::hash<T>()(*record); }
};
