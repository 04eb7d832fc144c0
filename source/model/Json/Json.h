// The one place where records become JSON and JSON becomes records.
//
//     Shared<LevelItem> level = Json::Deserialize<LevelItem>(bytes);     // null for the document null
//     auto tags = Json::Deserialize<Array<Shared<Tag>>>(text);
//     std::string bytes = Json::Serialize(level);
//
// Keys are matched exactly and unknown ones skipped. A null member is left out, unless a document needs its key. Whether the
// values are of any use is for the validator to say: a document counts as read when both agree (Json/Validator.h). Any
// thread may call these.
#pragma once
#include <string>
#include <string_view>

#include "Json/Type.h"
#include "base/Error.h"

namespace Vantrel::Json {

// What is no document of the wanted kind, and what no document can hold.
struct Failure : Error {
    using Error::Error;
};

// JSON from a text, a file or an answer. A null one reads as an empty one: it fails.
struct Input : std::string_view {
    using std::string_view::string_view;
    Input(std::string_view text) : std::string_view(text) {}
    Input(const std::string& text) : std::string_view(text) {}
    Input(const String& text) : std::string_view(text.ViewOrEmpty()) {}
    Input(const Bytes& bytes) : std::string_view(bytes ? std::string_view(*bytes) : std::string_view()) {}
};

void Read(Input json, const Type& type, void* value, int items);
void ReadWrapped(Input json, const Type& type, void* value);
std::string Write(const Type& type, const void* value);
std::string WriteWrapped(const Type& type, const void* value);

// A record comes in a handle, since the document may be null.
template <class T> struct DocumentOf { using Type = T; };
template <IsRecord T> struct DocumentOf<T> { using Type = Shared<T>; };
template <class T> struct DocumentOf<OrderedMap<String, T>> { using Type = Shared<OrderedMap<String, T>>; };
template <class T> using Document = DocumentOf<T>::Type;

// `items` is an ItemType: of which kind the items are that the document itself leaves open.
template <class T> Document<T> Deserialize(Input json, auto items) {
    Document<T> value{};
    Read(json, TypeOf<Document<T>>, &value, static_cast<int>(items));
    return value;
}
template <class T> Document<T> Deserialize(Input json) {
    static_assert(!NeedsItemType<T>, "say of which kind the items are: Deserialize<ServerItemList>(json, ItemType::Level)");
    return Deserialize<T>(json, -1);
}

// Gives null, 0 or false for what cannot be read, whatever the reason.
template <class T> Document<T> DeserializeOrDefault(Input json) {
    try {
        return Deserialize<T>(json);
    } catch (const std::exception&) {
        return {};
    }
}

template <class T> std::string Serialize(const T& value) { return Write(TypeOf<T>, &value); }
template <class T> String SerializeToString(const T& value) { return Serialize(value); }

// A value that is no record, such as a flag or an array, is a document of its own as {"value": ...}.
template <class T> std::string SerializeWrapped(const T& value) { return WriteWrapped(TypeOf<T>, &value); }
template <class T> Document<T> DeserializeWrapped(Input json) {
    static_assert(!NeedsItemType<T>, "the items' kind is open");
    Document<T> value{};
    ReadWrapped(json, TypeOf<Document<T>>, &value);
    return value;
}

// Fails for what is no JSON at all.
void Check(Input json);

}  // namespace Vantrel::Json
