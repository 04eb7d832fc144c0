#include "Json/Reader.h"

#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include "Json/Json.h"
#include "base/Format.h"
#include "text/Characters.h"

namespace Vantrel::Json {
namespace {

// Most keys and texts are only a few bytes long, so eight bytes are read at once. The first character is the lowest byte.
uint64_t LoadWord(const char* from) {
    uint64_t word;
    std::memcpy(&word, from, sizeof word);
    return word;
}
constexpr uint64_t FirstBytes(size_t count) { return count < 8 ? (uint64_t(1) << 8 * count) - 1 : ~uint64_t(0); }

// Marks the bytes of a word that end a run of plain ASCII text. Only the lowest mark is reliable.
uint64_t FindSpecial(uint64_t word) {
    constexpr uint64_t Ones = 0x0101010101010101, Highs = 0x80 * Ones;
    auto below = [](uint64_t bytes, uint64_t limit) { return (bytes - limit * Ones) & ~bytes; };
    return (below(word, ' ') | below(word ^ '"' * Ones, 1) | below(word ^ '\\' * Ones, 1) | word) & Highs;
}

}  // namespace

// Thrown where the fault is. The members and elements around it add their places on its way out.
struct Reader::Fault {
    std::string message, place;
    size_t byte;
};

void Reader::Fail(std::string message) const { throw Fault{std::move(message), "", size_t(at_ - start_)}; }

template <class Work> void Reader::Run(Work work) {
    try {
        if (std::string_view(start_, end_).starts_with("\xef\xbb\xbf")) Fail("a byte order mark stands before the document");
        work();
        if (Next(), at_ != end_) Fail("there is more after the document");
    } catch (const Fault& fault) {
        throw Failure("Invalid JSON: $" + fault.place + ": " + fault.message + " (byte " + std::to_string(fault.byte) + ")");
    }
}
void Reader::ReadDocument(const Type& type, void* value) {
    Run([&] { Read(type, value); });
}
void Reader::ReadWrapped(const RecordTable& table, void* value) {
    Run([&] {
        if (!TryTakeNull()) ReadMembers(table, value);
    });
}
void Reader::SkipDocument() {
    Run([&] { Skip(); });
}

template <class Place> void Reader::ReadAt(Place place, const Type& type, void* value) {
    try {
        Read(type, value);
    } catch (Fault& fault) {
        fault.place = place() + fault.place;
        throw;
    }
}

void Reader::Read(const Type& type, void* value) {
    switch (type.kind) {
        case Kind::Flag: *static_cast<bool*>(value) = ReadFlag(); return;
        case Kind::Int: *static_cast<int32_t*>(value) = int32_t(ReadInteger(INT32_MIN, INT32_MAX)); return;
        case Kind::Long: *static_cast<int64_t*>(value) = ReadInteger(INT64_MIN, INT64_MAX); return;
        case Kind::Float: *static_cast<float*>(value) = ReadFloat(); return;
        case Kind::Enumeration: *static_cast<int32_t*>(value) = ReadEnumeration(type.enumeration()); return;
        case Kind::Text: return ReadText(*static_cast<String*>(value));
        case Kind::Record: return ReadMembers(type.table(), value);
        case Kind::Map: return ReadMap(type, value);
        case Kind::Handle: {
            if (TryTakeNull()) return type.clear(value);
            if (type.element->kind != Kind::Record) return Read(*type.element, type.make(value, nullptr));
            const RecordTable& table = ReadKind(type.element->table());
            return ReadMembers(table, type.make(value, &table));
        }
        case Kind::Array: {
            if (TryTakeNull()) return type.clear(value);
            void* items = type.make(value, nullptr);
            auto place = [&] { return "[" + std::to_string(type.size(items) - 1) + "]"; };
            return ForEach('[', ']', "an array", [&] { ReadAt(place, *type.element, type.add(items)); });
        }
        case Kind::Flags: {
            auto& flags = *static_cast<Array<bool>*>(value);
            if (TryTakeNull()) return void(flags = {});
            std::vector<bool> items;
            ForEach('[', ']', "an array", [&] { items.push_back(ReadFlag()); });
            flags = std::move(items);
        }
    }
}

void Reader::ReadPassedOn(const Type& type, void* value) {
    if (type.kind == Kind::Array && Next() == '[') {
        void* items = type.make(value, nullptr);
        return ForEach('[', ']', "an array", [&] { ReadPassedOn(*type.element, type.add(items)); });
    }
    const char* start = at_;
    int depth = depth_, itemType = itemType_;
    try {
        Read(type, value);
    } catch (const Fault&) {
        if (++leftOut_ > MostLeftOut) throw;
        at_ = start;
        depth_ = depth;
        itemType_ = itemType;
        if (type.clear) type.clear(value);
        SkipPassedOn();
    }
}

// Reads a comma-separated list between two brackets; `readOne` reads one of its entries.
template <class ReadOne> void Reader::ForEach(char open, char close, const char* what, ReadOne readOne) {
    if (Next() != open) Fail(what + std::string(" is expected"));
    if (++depth_ > MaxDepth) Fail("it is nested too deeply");
    ++at_;
    if (Next() != close) {
        for (;;) {
            readOne();
            if (Next() == close) break;
            Take(',', "a comma");
        }
    }
    ++at_;
    --depth_;
}

// Whether the record has content that others have written. Then its unknown keys may be theirs as well.
static bool PassesOn(const RecordTable& table) {
    return std::ranges::any_of(table.members, [](auto& member) { return member.need.isPassedOn; });
}

void Reader::ReadMembers(const RecordTable& table, void* record) {
    uint64_t seen = 0;
    size_t expected = 0;  // documents mostly keep the order of the members
    int outerItemType = itemType_;
    if (table.itemMember >= 0) itemType_ = ReadItemKind(table.members[table.itemMember]);
    ForEach('{', '}', "an object", [&] {
        int place = TakeMemberKey(table, expected);
        if (place < 0) return PassesOn(table) ? SkipPassedOn() : Skip();
        const RecordTable::Member& member = table.members[place];
        if (member.need.isDecisive && (seen >> place & 1)) return Skip();
        int recordItemType = member.need.items >= 0 ? std::exchange(itemType_, member.need.items) : itemType_;
        if (member.need.isPassedOn) ReadPassedOn(*member.type, member.In(record));
        else ReadAt([&] { return "." + member.key; }, *member.type, member.In(record));
        itemType_ = recordItemType;
        seen |= uint64_t(1) << place;
        expected = place + 1;
    });
    itemType_ = outerItemType;
    uint64_t missing = table.needed & ~seen;
    if (missing) Fail("\"" + table.members[std::countr_zero(missing)].key + "\" is missing");
}

// Returns the member's index, or -1 if there is none of this name.
int Reader::TakeMemberKey(const RecordTable& table, size_t expected) {
    if (end_ - at_ >= 8) {
        uint64_t ahead = LoadWord(at_);
        for (size_t i = 0, size = table.members.size(); i < size; ++i, ++expected) {
            size_t place = expected < size ? expected : expected - size;
            const std::string& start = table.members[place].start;
            if (((ahead ^ table.members[place].startWord) & FirstBytes(start.size())) != 0) continue;
            if (start.size() > 8 && !std::string_view(at_, end_).starts_with(start)) continue;
            at_ += start.size();
            return int(place);
        }
    }
    int place = table.Find(TakeKey());  // unknown, near the input's end, or with escapes or white space
    Take(':', "a colon");
    return place;
}

// Searches the next object for a key that decides how the others are read, and returns to the object's start.
template <class ReadValue> auto Reader::LookFor(std::string_view key, ReadValue readValue) {
    const char* start = at_;
    Take('{', "an object");
    for (bool isFirst = true; Next() != '}'; isFirst = false) {
        if (!isFirst) Take(',', "a comma");
        bool isFound = TakeKey() == key;
        Take(':', "a colon");
        if (isFound) {
            auto value = readValue();
            at_ = start;
            return value;
        }
        SkipPassedOn();  // lenient: the whole object is read afterwards, as strictly as its members require
    }
    Fail("\"" + std::string(key) + "\" is missing");
}

const RecordTable& Reader::ReadKind(const RecordTable& table) {
    if (table.base && table.base().kindKey && &ReadKind(table.base()) != &table) Fail("a " + table.name + " is expected");
    if (table.kinds.empty()) return table;
    if (!table.kindKey) {
        if (itemType_ < 0 || itemType_ >= int(table.kinds.size())) throw Error("The kind of item is not known");
        return table.kinds[itemType_].table();
    }
    return *LookFor(table.kindKey, [&] {
        std::string_view text = TakeText("a text");
        for (auto& kind : table.kinds) {
            if (kind.text == text) return &kind.table();
        }
        Fail("\"" + std::string(text) + "\" is no " + table.kindKey);
    });
}

int Reader::ReadItemKind(const RecordTable::Member& member) {
    return LookFor(member.key, [&] {
        int32_t itemType = member.type->enumeration().Find(TakeText("a text"));
        if (itemType < 0) Fail("this is no " + member.key);
        return itemType;
    });
}

void Reader::ReadMap(const Type& type, void* map) {
    type.clear(map);
    ForEach('{', '}', "an object", [&] {
        String key = TakeKey();
        Take(':', "a colon");
        Read(*type.element, type.put(map, key));
    });
}

void Reader::Take(char expected, const char* what) {
    if (Next() != expected) Fail(what + std::string(" is expected"));
    ++at_;
}

bool Reader::TryTakeWord(std::string_view word) {
    Next();
    if (!std::string_view(at_, end_).starts_with(word)) return false;
    at_ += word.size();
    return true;
}

bool Reader::ReadFlag() {
    if (TryTakeWord("true")) return true;
    if (!TryTakeWord("false")) Fail("true or false is expected");
    return false;
}

int32_t Reader::ReadEnumeration(const Enumeration& enumeration) {
    if (Next() != '"') return int32_t(ReadInteger(INT32_MIN, INT32_MAX));
    std::string_view text = TakeText("a text");
    int32_t value = enumeration.FindInAnyCase(text);
    if (value >= 0) return value;
    if (auto number = ParseInt(text)) return *number;
    Fail("\"" + std::string(text) + "\" is not known here");
}

// ---- Numbers ----

// `digits` times ten to the power of `exponent`. Digits that do not fit are lost, and `isComplete` is then false.
struct Reader::Number {
    uint64_t digits = 0;
    int exponent = 0;
    bool isNegative = false, isWhole = true, isComplete = true;
};

Reader::Number Reader::TakeNumber() {
    Number number;
    int count = 0;  // of significant digits
    auto isDigit = [&] { return at_ < end_ && unsigned(*at_ - '0') < 10; };
    auto takeDigits = [&] {
        const char* first = at_;
        for (; isDigit(); ++at_) {
            if (count += count || *at_ != '0'; count <= 19) number.digits = number.digits * 10 + (*at_ - '0');
            else number.isComplete = false;
        }
        if (at_ == first) Fail("a number is expected");
        return int(at_ - first);
    };

    number.isNegative = Next() == '-';
    at_ += number.isNegative;
    const char* first = at_;
    if (takeDigits() > 1 && *first == '0') Fail("a number must not begin with 0");
    if (at_ < end_ && *at_ == '.') {
        ++at_;
        number.isWhole = false;
        number.exponent = -takeDigits();
    }
    if (at_ < end_ && (*at_ | 0x20) == 'e') {
        ++at_;
        number.isWhole = false;
        bool isNegative = at_ < end_ && *at_ == '-';
        at_ += isNegative || (at_ < end_ && *at_ == '+');
        if (!isDigit()) Fail("a number is expected");
        int exponent = 0;
        for (; isDigit(); ++at_) exponent = std::min(exponent * 10 + (*at_ - '0'), 1'000'000);
        number.exponent += isNegative ? -exponent : exponent;
    }
    return number;
}

int64_t Reader::ReadInteger(int64_t least, int64_t most) {
    Number number = TakeNumber();
    uint64_t limit = number.isNegative ? -uint64_t(least) : uint64_t(most);
    if (!number.isWhole) Fail("a whole number is expected");
    if (!number.isComplete || number.digits > limit) Fail("the number is out of range");
    return int64_t(number.isNegative ? -number.digits : number.digits);
}

float Reader::ReadFloat() {
    static constexpr double Powers[] = {1e0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11,
        1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};
    Next();
    const char* start = at_;
    Number number = TakeNumber();
    if (number.digits < uint64_t(1) << 53 && number.isComplete && std::abs(number.exponent) < int(std::size(Powers))) {
        // Digits and power are exact as doubles, so the result is the nearest double. Rounding that gives the nearest float
        // as well, unless it lies exactly between two floats: then the digits that the double has lost decide.
        double value = double(number.digits);
        if (number.exponent < 0) value /= Powers[-number.exponent];
        else value *= Powers[number.exponent];
        bool isInTheMiddle = (std::bit_cast<uint64_t>(value) & 0x1fffffff) == 0x10000000;
        bool isOrdinary = value >= std::numeric_limits<float>::min() && value <= std::numeric_limits<float>::max();
        if ((isOrdinary && !isInTheMiddle) || value == 0) return float(number.isNegative ? -value : value);
    }
    return *ParseFloat({start, at_});  // too large a number becomes the largest float
}

// ---- Texts ----

void Reader::ReadText(String& text) {
    if (TryTakeNull()) return void(text = {});
    std::string_view read = TakeText("a text");
    bool isInPlace = read.data() != scratch_.data();
    if (read.size() > 16 || !isInPlace || end_ - read.data() < 16) return void(text = read);
    uint64_t first = LoadWord(read.data()) & FirstBytes(read.size());
    uint64_t second = read.size() <= 8 ? 0 : LoadWord(read.data() + 8) & FirstBytes(read.size() - 8);
    Recent& recent = recent_[((first ^ second * 31) * 0x9e3779b97f4a7c15 >> 32) % recent_.size()];
    if (recent.text.IsNull() || recent.first != first || recent.second != second) recent = {first, second, read};
    text = recent.text;
}

std::string_view Reader::TakeText(const char* what) {
    if (Next() != '"') Fail(what + std::string(" is expected"));
    const char* start = ++at_;
    bool isAscii = true;
    for (;;) {
        if (end_ - at_ >= 8) {
            uint64_t special = FindSpecial(LoadWord(at_));
            at_ += special ? std::countr_zero(special) / 8 : 8;
            if (!special) continue;
        }
        if (at_ == end_ || *at_ == '"' || *at_ == '\\' || uint8_t(*at_) < ' ') break;
        if (uint8_t(*at_++) >= 0x80) isAscii = false;
    }
    if (at_ < end_ && *at_ == '"') {
        std::string_view text(start, at_);
        if (!isAscii && !Text::IsValidUtf8(text)) Fail("the text is no UTF-8");
        ++at_;
        return text;
    }
    Unescape(start);
    return scratch_;
}

// Continues a text from its first escape, in the scratch text.
void Reader::Unescape(const char* start) {
    scratch_.assign(start, at_);
    while (at_ < end_ && *at_ != '"') {
        if (uint8_t(*at_) < ' ') Fail("a control character stands in a text");
        if (*at_ != '\\') {
            scratch_ += *at_++;
            continue;
        }
        char escape = ++at_ < end_ ? *at_++ : '\0';
        static constexpr std::string_view Escapes = "\"\\/bfnrt", Characters = "\"\\/\b\f\n\r\t";
        if (size_t place = Escapes.find(escape); place != Escapes.npos) {
            scratch_ += Characters[place];
        } else if (escape == 'u') {
            Text::Encode(TakeCodePoint(), scratch_);
        } else {
            Fail("there is no such escape");
        }
    }
    if (at_ == end_) Fail("the text has no end");
    ++at_;
    if (!Text::IsValidUtf8(scratch_)) Fail("the text is no UTF-8");
}

// One character, from one escape or a surrogate pair. Half a pair, which servers leave when they cut a text, becomes U+FFFD.
uint32_t Reader::TakeCodePoint() {
    uint32_t code = TakeHex();
    if (code >> 10 == 0xd800 >> 10 && std::string_view(at_, end_).starts_with("\\u")) {
        const char* next = at_;
        at_ += 2;
        uint32_t low = TakeHex();
        if (low >> 10 == 0xdc00 >> 10) return 0x10000 + ((code & 0x3ff) << 10) + (low & 0x3ff);
        at_ = next;
    }
    return code >> 11 == 0xd800 >> 11 ? 0xfffd : code;
}

uint32_t Reader::TakeHex() {
    uint32_t code = 0;
    bool isHex = end_ - at_ >= 4 && std::from_chars(at_, at_ + 4, code, 16).ptr == at_ + 4;
    if (!isHex) Fail("four hexadecimal digits are expected");
    at_ += 4;
    return code;
}

// Skips one value of any kind, as strictly as if it were read.
void Reader::Skip() {
    switch (char first = Next()) {
        case '{':
            return ForEach('{', '}', "", [&] {
                TakeKey();
                Take(':', "a colon");
                Skip();
            });
        case '[': return ForEach('[', ']', "", [&] { Skip(); });
        case '"': return void(TakeText(""));
        default:
            if (std::string_view("-0123456789").contains(first)) return void(TakeNumber());
            if (!TryTakeWord("true") && !TryTakeWord("false") && !TryTakeWord("null")) Fail("a value is expected");
    }
}

// Skips what others have written: it may be nested without limit, and hold numbers that JSON does not have (Infinity).
void Reader::SkipPassedOn() {
    int depth = 0;
    while (char next = Next()) {
        if (depth == 0 && std::string_view(",]}").contains(next)) return;
        if (next == '"') {
            TakeText("");
            continue;
        }
        depth += (next == '[' || next == '{') - (next == ']' || next == '}');
        ++at_;
    }
}

}  // namespace Vantrel::Json
