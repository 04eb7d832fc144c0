// The one place where records become JSON and JSON becomes records.
//
//     Shared<LevelItem> level = Json::Deserialize<LevelItem>(bytes);     // null for the document null
//     auto tags = Json::Deserialize<Array<Shared<Tag>>>(text);
//     std::string bytes = Json::Serialize(level);
//
// Keys are matched exactly, and unknown ones are skipped. A null member is not written unless its key is required. Whether
// the values make sense is checked by the validator, right after reading (Json/Validator.h). Any thread may call these.
#pragma once
#include <string>
#include <string_view>

#include "Json/Type.h"
#include "base/Error.h"

namespace Vantrel::Json {

// Thrown for text that is not a document of the expected kind, and for a value that no document can hold.
struct Failure : Error {
    using Error::Error;
};

// JSON from a text, a file or a response. Null reads like an empty text: it fails.
struct Input : std::string_view {
    using std::string_view::string_view;
    Input(std::string_view text) : std::string_view(text) {}
    Input(const std::string& text) : std::string_view(text) {}
    Input(const String& text) : std::string_view(text.ViewOrEmpty()) {}
    Input(const Bytes& bytes) : std::string_view(bytes ? std::string_view(*bytes) : std::string_view()) {}
};

void Read(Input json, const Type& type, void* value, int itemType);
void ReadWrapped(Input json, const Type& type, void* value);
std::string Write(const Type& type, const void* value);
std::string WriteWrapped(const Type& type, const void* value);

// A record comes in a handle, since the document may be null.
template <class T> struct DocumentOf { using Type = T; };
template <IsRecord T> struct DocumentOf<T> { using Type = Shared<T>; };
template <class T> struct DocumentOf<OrderedMap<String, T>> { using Type = Shared<OrderedMap<String, T>>; };
template <class T> using Document = DocumentOf<T>::Type;

// `itemType` is an ItemType: the kind of the items whose kind the document leaves open.
template <class T> Document<T> Deserialize(Input json, auto itemType) {
    Document<T> value{};
    Read(json, TypeOf<Document<T>>, &value, static_cast<int>(itemType));
    return value;
}
template <class T> Document<T> Deserialize(Input json) {
    static_assert(!NeedsItemType<T>, "say of which kind the items are: Deserialize<ServerItemList>(json, ItemType::Level)");
    return Deserialize<T>(json, -1);
}

// Returns null, 0 or false if the document cannot be read, whatever the reason.
template <class T> Document<T> DeserializeOrDefault(Input json) {
    try {
        return Deserialize<T>(json);
    } catch (const std::exception&) {
        return {};
    }
}

template <class T> std::string Serialize(const T& value) { return Write(TypeOf<T>, &value); }
template <class T> String SerializeToString(const T& value) { return Serialize(value); }

// A value that is not a record, such as a flag or an array, becomes a document as {"value": ...}.
template <class T> std::string SerializeWrapped(const T& value) { return WriteWrapped(TypeOf<T>, &value); }
template <class T> Document<T> DeserializeWrapped(Input json) {
    static_assert(!NeedsItemType<T>, "the items' kind is open");
    Document<T> value{};
    ReadWrapped(json, TypeOf<Document<T>>, &value);
    return value;
}

// Fails if the text is not valid JSON.
void Check(Input json);

}  // namespace Vantrel::Json
