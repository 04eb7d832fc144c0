// Reads JSON straight into records, in one pass and without a tree in between. The syntax is strict; so is the match of
// keys, of integers and of kinds of values.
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
    // The input holds one document. `items` says of which kind items are that are not told otherwise.
    Reader(std::string_view json, int items) : start_(json.data()), at_(start_), end_(start_ + json.size()), items_(items) {}

    // All fail for what is not exactly one document.
    void ReadDocument(const Type& type, void* value);
    void ReadWrapped(const RecordTable& table, void* value);  // leaves the value as it is for the document null
    void SkipDocument();

private:
    struct Fault;
    struct Number;

    template <class Work> void Run(Work work);
    void Read(const Type& type, void* value);
    template <class Place> void ReadAt(Place place, const Type& type, void* value);  // names the place of a fault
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
    // Without its quotes: a piece of the input, or the scratch text when that has escapes.
    std::string_view TakeText(const char* what);
    void Unescape(const char* start);
    uint32_t TakeCode();
    uint32_t TakeHex();
    Number TakeNumber();
    bool TryTakeWord(std::string_view word);
    bool TryTakeNull() { return Next() == 'n' && TryTakeWord("null"); }
    void Take(char expected, const char* what);
    // What comes after the white space; 0 at the end.
    char Next() {
        while (at_ < end_ && (*at_ == ' ' || *at_ == '\n' || *at_ == '\r' || *at_ == '\t')) ++at_;
        return at_ < end_ ? *at_ : '\0';
    }
    [[noreturn]] void Fail(std::string message) const;

    const char *start_, *at_, *end_;
    int items_;
    int depth_ = 0;
    // Each takes as long as a hundred that can be read, so a document of nothing else would stop the program for a minute.
    static constexpr int MostLeftOut = 100'000;
    int leftOut_ = 0;
    std::string scratch_;

    // Short texts come again and again: names of data, archetypes, colours. Two words hold up to 16 bytes.
    struct Recent {
        uint64_t first = 0, second = 0;
        String text;
    };
    std::array<Recent, 256> recent_;
};

}  // namespace Vantrel::Json
