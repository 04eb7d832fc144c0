// Describes a C++ type as data, so that its values can be accessed without knowing the type. Reading, writing, checking and
// comparing thus exist once each, and not once for each record.
#pragma once
#include <cstdint>

#include "Json/Enumeration.h"
#include "Json/Record.h"
#include "base/String.h"
#include "base/Values.h"

namespace Vantrel::Json {

enum class Kind : uint8_t {
    Flag, Int, Long, Float, Text, Enumeration, Record,
    Handle,  // to one value, or to none: Shared, Nullable
    Array,   // to several: Array, List
    Flags,   // Array<bool>, whose elements have no addresses
    Map,     // OrderedMap from texts; unlike an array it is never null
};

struct Type {
    Kind kind;
    const RecordTable& (*table)() = nullptr;
    const Enumeration& (*enumeration)() = nullptr;

    const Type* element = nullptr;  // of handles, arrays and maps
    // What a handle or array holds: the value, or the container of several; null for none. Maps are containers themselves.
    const void* (*get)(const void* handle) = nullptr;
    // Puts a new value there. A record is created by its table, since the handle may be declared for a more general record.
    void* (*make)(void* handle, const RecordTable* table) = nullptr;
    void (*clear)(void* handle) = nullptr;

    size_t (*size)(const void* container) = nullptr;
    const void* (*item)(const void* container, size_t index) = nullptr;
    void* (*add)(void* container) = nullptr;
    const String& (*key)(const void* container, size_t index) = nullptr;  // of maps
    void* (*put)(void* container, const String& key) = nullptr;

    bool IsNull(const void* value) const;
};

inline constexpr int MaxDepth = 64;  // how deep objects and arrays may be nested

namespace Types {

template <class T> void Clear(void* value) { *static_cast<T*>(value) = T(); }

template <class T> struct Of;  // one for each kind of type
template <> struct Of<bool> { static constexpr Type Value{Kind::Flag}; };
template <> struct Of<int32_t> { static constexpr Type Value{Kind::Int}; };
template <> struct Of<int64_t> { static constexpr Type Value{Kind::Long}; };
template <> struct Of<float> { static constexpr Type Value{Kind::Float}; };
template <> struct Of<String> { static constexpr Type Value{Kind::Text}; };
template <class E> requires std::is_enum_v<E> struct Of<E> {
    static_assert(sizeof(E) == sizeof(int32_t));
    static constexpr Type Value{.kind = Kind::Enumeration,
        .enumeration = []() -> const Enumeration& { return DescribeEnumeration(E()); }};
};
template <IsRecord T> struct Of<T> { static constexpr Type Value{.kind = Kind::Record, .table = T::Table}; };

template <class T> struct Of<Shared<T>> {
    static const void* Get(const void* handle) { return static_cast<const Shared<T>*>(handle)->Pointer().get(); }
    static void* Make(void* handle, const RecordTable* table);
    static constexpr Type Value{.kind = Kind::Handle, .element = &Of<T>::Value, .get = Get, .make = Make,
        .clear = Clear<Shared<T>>};
};
template <class T> struct Of<Nullable<T>> {
    static const void* Get(const void* handle) {
        auto& value = *static_cast<const Nullable<T>*>(handle);
        return value.IsNull() ? nullptr : &*value;
    }
    static void* Make(void* handle, const RecordTable*) { return &static_cast<Nullable<T>*>(handle)->Renew(); }
    static constexpr Type Value{.kind = Kind::Handle, .element = &Of<T>::Value, .get = Get, .make = Make,
        .clear = Clear<Nullable<T>>};
};

// Arrays and lists share their vector with their copies. A new one has no copies yet, so its vector is filled in place.
template <class Handle, class T = Handle::value_type> struct OfVector {
    using Vector = std::vector<T>;
    static const void* Get(const void* handle) {
        auto& array = *static_cast<const Handle*>(handle);
        return array.IsNull() ? nullptr : &array.Items();
    }
    static void* Make(void* handle, const RecordTable*) {
        return const_cast<Vector*>(&(*static_cast<Handle*>(handle) = Handle(Vector())).Items());
    }
    static size_t Size(const void* items) { return static_cast<const Vector*>(items)->size(); }
    static const void* Item(const void* items, size_t index) { return &(*static_cast<const Vector*>(items))[index]; }
    static void* Add(void* items) {
        auto& vector = *static_cast<Vector*>(items);
        if (vector.empty() && sizeof(T) <= 64) vector.reserve(4);  // most arrays are short, and there are many
        return &vector.emplace_back();
    }
    static constexpr Type Value{.kind = Kind::Array, .element = &Of<T>::Value, .get = Get, .make = Make,
        .clear = Clear<Handle>, .size = Size, .item = Item, .add = Add};
};
template <class T> struct Of<Array<T>> : OfVector<Array<T>> {};
template <class T> struct Of<List<T>> : OfVector<List<T>> {};
template <> struct Of<Array<bool>> { static constexpr Type Value{.kind = Kind::Flags, .element = &Of<bool>::Value}; };

template <class T> struct Of<OrderedMap<String, T>> {
    using Map = OrderedMap<String, T>;
    static size_t Size(const void* map) { return static_cast<const Map*>(map)->Size(); }
    static const void* Item(const void* map, size_t i) { return &static_cast<const Map*>(map)->begin()[i].second; }
    static const String& Key(const void* map, size_t i) { return static_cast<const Map*>(map)->begin()[i].first; }
    static void* Put(void* map, const String& key) {
        static_cast<Map*>(map)->Set(key, T{});
        return static_cast<Map*>(map)->Find(key);
    }
    static constexpr Type Value{.kind = Kind::Map, .element = &Of<T>::Value, .clear = Clear<Map>, .size = Size,
        .item = Item, .key = Key, .put = Put};
};

std::shared_ptr<void> MakeRecord(const RecordTable& table);
template <class T> void* Of<Shared<T>>::Make(void* handle, const RecordTable* table) {
    std::shared_ptr<void> made;
    if constexpr (IsRecord<T>) made = MakeRecord(*table);
    else made = std::make_shared<T>();
    *static_cast<Shared<T>*>(handle) = Shared<T>(std::static_pointer_cast<const T>(made));
    return made.get();
}

}  // namespace Types

template <class T> inline constexpr const Type& TypeOf = Types::Of<T>::Value;

}  // namespace Vantrel::Json
