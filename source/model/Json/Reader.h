// Reads JSON straight into records, in one pass and without building a tree. It is strict about the syntax, and matches
// keys, integers and the kinds of values exactly.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "Json/RecordTable.h"
#include "Json/Type.h"

namespace Vantrel::Json {

class Reader {
public:
    // The input holds one document. `itemType` is the ItemType of items whose kind nothing else tells, or -1.
    Reader(std::string_view json, int itemType)
        : start_(json.data()), at_(start_), end_(start_ + json.size()), itemType_(itemType) {}

    // All fail if the input is not exactly one document.
    void ReadDocument(const Type& type, void* value);
    void ReadWrapped(const RecordTable& table, void* value);  // leaves the value as it is for the document null
    void SkipDocument();

private:
    struct Fault;
    struct Number;

    template <class Work> void Run(Work work);
    void Read(const Type& type, void* value);
    template <class Place> void ReadAt(Place place, const Type& type, void* value);  // adds the place to a fault
    void ReadPassedOn(const Type& type, void* value);
    void ReadMembers(const RecordTable& table, void* record);
    void ReadMap(const Type& type, void* map);
    bool ReadFlag();
    int64_t ReadInteger(int64_t least, int64_t most);
    float ReadFloat();
    int32_t ReadEnumeration(const Enumeration& enumeration);
    void ReadText(String& text);
    const RecordTable& ReadKind(const RecordTable& table);
    int ReadItemKind(const RecordTable::Member& member);
    template <class ReadOne> void ForEach(char open, char close, const char* what, ReadOne readOne);
    template <class ReadValue> auto LookFor(std::string_view key, ReadValue readValue);
    void Skip();
    void SkipPassedOn();

    int TakeMemberKey(const RecordTable& table, size_t expected);
    std::string_view TakeKey() { return TakeText("a key"); }
    // Returns the text without its quotes: a piece of the input, or the scratch text if there were escapes.
    std::string_view TakeText(const char* what);
    void Unescape(const char* start);
    uint32_t TakeCodePoint();
    uint32_t TakeHex();
    Number TakeNumber();
    bool TryTakeWord(std::string_view word);
    bool TryTakeNull() { return Next() == 'n' && TryTakeWord("null"); }
    void Take(char expected, const char* what);
    // Skips white space and returns the next character, or 0 at the end.
    char Next() {
        while (at_ < end_ && (*at_ == ' ' || *at_ == '\n' || *at_ == '\r' || *at_ == '\t')) ++at_;
        return at_ < end_ ? *at_ : '\0';
    }
    [[noreturn]] void Fail(std::string message) const;

    const char *start_, *at_, *end_;
    int itemType_;
    int depth_ = 0;
    // Skipping an unreadable value costs as much as reading a hundred good ones. Without a limit, a hostile document could
    // block the program for a minute.
    static constexpr int MostLeftOut = 100'000;
    int leftOut_ = 0;
    std::string scratch_;

    // Short texts repeat a lot (names of data, archetypes, colours), so recent ones are shared. Two words hold 16 bytes.
    struct Recent {
        uint64_t first = 0, second = 0;
        String text;
    };
    std::array<Recent, 256> recent_;
};

}  // namespace Vantrel::Json
