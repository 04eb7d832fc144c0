#include "Json/RecordTable.h"

#include <algorithm>
#include <cstring>

#include "base/Error.h"
#include "base/Format.h"
#include "base/SameValue.h"

namespace Vantrel::Json {

bool Type::IsNull(const void* value) const {
    if (kind == Kind::Text) return static_cast<const String*>(value)->IsNull();
    if (kind == Kind::Flags) return static_cast<const Array<bool>*>(value)->IsNull();
    return get && !get(value);
}

std::shared_ptr<void> Types::MakeRecord(const RecordTable& table) { return table.make(); }

// ---- The table ----

void RecordTable::Add(std::string_view key, Need need, size_t offset, const Type& type) {
    std::string name(key);
    name[0] -= 'a' - 'A';
    if (key == "ui" || key == "vl") name[1] -= 'a' - 'A';
    size_t place = members.size();
    if (place == 64) throw Error("A record has too many members");
    if (need.hasKey) needed |= uint64_t(1) << place;
    if (need.namesItems) itemMember = static_cast<int>(place);
    std::string start = "\"" + std::string(key) + "\":";
    uint64_t startWord = 0;
    std::memcpy(&startWord, start.data(), std::min(start.size(), sizeof startWord));
    members.push_back({name, std::string(key), start, startWord, need, offset, &type});
}

int RecordTable::Find(std::string_view key) const {
    auto found = std::ranges::find(members, key, &Member::key);
    return found == members.end() ? -1 : static_cast<int>(found - members.begin());
}

const RecordTable& RecordTable::ActualOf(const void* record) const { return kindOf ? kindOf(record) : *this; }

const std::string& RecordTable::TextOf(const RecordTable& kind) const {
    for (auto& entry : kinds) {
        if (&entry.table() == &kind) return entry.text;
    }
    throw Error("No document can hold a " + kind.name);
}

// ---- Equality, hash and text ----

namespace {

bool AreEqual(const Type& type, const void* a, const void* b) {
    auto same = [&]<class T>(std::type_identity<T>) {
        return SameValue(*static_cast<const T*>(a), *static_cast<const T*>(b));
    };
    switch (type.kind) {
        case Kind::Flag: return same(std::type_identity<bool>());
        case Kind::Int: case Kind::Enumeration: return same(std::type_identity<int32_t>());
        case Kind::Long: return same(std::type_identity<int64_t>());
        case Kind::Float: return same(std::type_identity<float>());
        case Kind::Text: return same(std::type_identity<String>());
        case Kind::Flags: return same(std::type_identity<Array<bool>>());
        case Kind::Record: return AreEqual(type.table().ActualOf(a), a, type.table().ActualOf(b), b);
        case Kind::Array: return type.get(a) == type.get(b);
        case Kind::Handle: {
            const void *heldA = type.get(a), *heldB = type.get(b);
            return heldA == heldB || (heldA && heldB && AreEqual(*type.element, heldA, heldB));
        }
        case Kind::Map: {
            bool equal = type.size(a) == type.size(b);
            for (size_t i = 0; equal && i < type.size(a); ++i) {
                equal = type.key(a, i) == type.key(b, i) && AreEqual(*type.element, type.item(a, i), type.item(b, i));
            }
            return equal;
        }
    }
    return false;
}

size_t GetHash(const Type& type, const void* value) {
    switch (type.kind) {
        case Kind::Flag: return *static_cast<const bool*>(value);
        case Kind::Int: case Kind::Enumeration: return *static_cast<const int32_t*>(value);
        case Kind::Long: return *static_cast<const int64_t*>(value);
        case Kind::Float: {
            float number = *static_cast<const float*>(value);
            return number == number ? std::hash<float>()(number + 0.0f) : 1;  // both zeros are equal, and so are all NaNs
        }
        case Kind::Text: return std::hash<String>()(*static_cast<const String*>(value));
        case Kind::Flags: return static_cast<const Array<bool>*>(value)->Hash();
        case Kind::Record: return GetHash(type.table().ActualOf(value), value);
        case Kind::Array: return std::hash<const void*>()(type.get(value));
        case Kind::Handle: return type.get(value) ? GetHash(*type.element, type.get(value)) : 0;
        case Kind::Map: return type.size(value);
    }
    return 0;
}

void AppendText(std::string& text, const Type& type, const void* value) {
    if (type.IsNull(value)) return;
    auto append = [&]<class T>(std::type_identity<T>) { text += ToText(*static_cast<const T*>(value)); };
    auto appendAll = [&](char open, char close, size_t size, auto appendOne) {
        text += open;
        for (size_t i = 0; i < size; ++i) {
            if (i > 0) text += ", ";
            appendOne(i);
        }
        text += close;
    };
    switch (type.kind) {
        case Kind::Flag: return append(std::type_identity<bool>());
        case Kind::Int: return append(std::type_identity<int32_t>());
        case Kind::Long: return append(std::type_identity<int64_t>());
        case Kind::Float: return append(std::type_identity<float>());
        case Kind::Text: return append(std::type_identity<String>());
        case Kind::Enumeration: return void(text += type.enumeration().NameOf(*static_cast<const int32_t*>(value)));
        case Kind::Record: return void(text += GetText(type.table().ActualOf(value), value));
        case Kind::Handle: return AppendText(text, *type.element, type.get(value));
        case Kind::Array: {
            const void* items = type.get(value);
            auto appendOne = [&](size_t i) { AppendText(text, *type.element, type.item(items, i)); };
            return appendAll('[', ']', type.size(items), appendOne);
        }
        case Kind::Flags: {
            auto& flags = *static_cast<const Array<bool>*>(value);
            return appendAll('[', ']', flags.Size(), [&](size_t i) { text += ToText(bool(flags[i])); });
        }
        case Kind::Map:
            appendAll('{', '}', type.size(value), [&](size_t i) {
                (text += type.key(value, i)) += " = ";
                AppendText(text, *type.element, type.item(value, i));
            });
    }
}

}  // namespace

bool AreEqual(const RecordTable& tableA, const void* a, const RecordTable& tableB, const void* b) {
    return &tableA == &tableB && std::ranges::all_of(tableA.members, [&](auto& member) {
        return AreEqual(*member.type, member.In(a), member.In(b));
    });
}

size_t GetHash(const RecordTable& table, const void* record) {
    size_t hash = 0;
    for (auto& member : table.members) hash = hash * 31 + GetHash(*member.type, member.In(record));
    return hash;
}

String GetText(const RecordTable& table, const void* record) {
    std::string text = table.name + " {";
    for (auto& member : table.members) {
        text += (&member == &table.members[0] ? " " : ", ") + member.name.ToStd() + " = ";
        AppendText(text, *member.type, member.In(record));
    }
    return text + " }";
}

}  // namespace Vantrel::Json
