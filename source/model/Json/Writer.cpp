#include <cmath>

#include "Json/Json.h"
#include "Json/RecordTable.h"
#include "base/Format.h"
#include "text/Characters.h"

namespace Vantrel::Json {
namespace {

class Writer {
public:
    void Write(const Type& type, const void* value) {
        if (type.IsNull(value)) return void(json_ += "null");
        switch (type.kind) {
            case Kind::Flag: return WriteFlag(*static_cast<const bool*>(value));
            case Kind::Int: return void(json_ += std::to_string(*static_cast<const int32_t*>(value)));
            case Kind::Long: return void(json_ += std::to_string(*static_cast<const int64_t*>(value)));
            case Kind::Float: return WriteFloat(*static_cast<const float*>(value));
            case Kind::Enumeration: return WriteEnumeration(type.enumeration(), *static_cast<const int32_t*>(value));
            case Kind::Text: return WriteText(*static_cast<const String*>(value));
            case Kind::Record: return WriteRecord(type.table(), value);
            case Kind::Handle: return Write(*type.element, type.get(value));
            case Kind::Array: {
                const void* items = type.get(value);
                Open('[');
                for (size_t i = 0; i < type.size(items); ++i) Separate(), Write(*type.element, type.item(items, i));
                return Close(']');
            }
            case Kind::Flags:
                Open('[');
                for (bool flag : *static_cast<const Array<bool>*>(value)) Separate(), WriteFlag(flag);
                return Close(']');
            case Kind::Map:
                Open('{');
                for (size_t i = 0; i < type.size(value); ++i) {
                    WriteKey(type.key(value, i));
                    Write(*type.element, type.item(value, i));
                }
                Close('}');
        }
    }

    std::string Take() { return std::move(json_); }

private:
    void WriteRecord(const RecordTable& declared, const void* record) {
        const RecordTable& table = declared.ActualOf(record);
        const RecordTable& kinds = table.base ? table.base() : table;
        Open('{');
        if (kinds.kindKey && table.Find(kinds.kindKey) < 0) {
            WriteKey(kinds.kindKey);
            WriteText(kinds.TextOf(table));
        }
        for (auto& member : table.members) {
            const void* value = member.In(record);
            if (member.type->IsNull(value) && !member.need.hasKey) continue;  // a required key is written even for null
            WriteKey(member.key);
            Write(*member.type, value);
        }
        Close('}');
    }

    void WriteFlag(bool flag) { json_ += flag ? "true" : "false"; }

    void WriteFloat(float value) {
        if (!std::isfinite(value)) throw Failure("A document cannot hold the number " + ToText(value).ToStd());
        json_ += ToFileText(value);
    }

    void WriteEnumeration(const Enumeration& enumeration, int32_t value) {
        if (enumeration.Has(value)) WriteText(enumeration.TextOf(value));
        else json_ += std::to_string(value);
    }

    void WriteText(std::string_view text) {
        json_ += '"';
        size_t written = 0;  // how much of the text is in json_ already
        for (size_t at = 0; at < text.size();) {
            size_t next = at;
            char32_t character = Text::Decode(text, next);
            bool isBroken = character == 0xfffd && next == at + 1;  // invalid UTF-8 would make the whole document unreadable
            if (character < ' ' || character == '"' || character == '\\' || isBroken) {
                json_ += text.substr(written, at - written);
                WriteSpecial(character);
                written = next;
            }
            at = next;
        }
        json_ += text.substr(written);
        json_ += '"';
    }
    void WriteSpecial(char32_t character) {
        if (character < ' ') {
            static constexpr char Digits[] = "0123456789abcdef";
            json_ += "\\u00";
            json_ += Digits[character >> 4];
            json_ += Digits[character & 15];
        } else {
            if (character < 0x80) json_ += '\\';
            Text::Encode(character, json_);
        }
    }

    void WriteKey(std::string_view key) {
        Separate();
        WriteText(key);
        json_ += ':';
    }

    void Open(char bracket) {
        if (++depth_ > MaxDepth) throw Failure("The document is nested too deeply to be written");
        json_ += bracket;
    }
    void Separate() {
        if (json_.back() != '[' && json_.back() != '{') json_ += ',';
    }
    void Close(char bracket) {
        json_ += bracket;
        --depth_;
    }

    std::string json_;
    int depth_ = 0;
};

}  // namespace

std::string Write(const Type& type, const void* value) {
    Writer writer;
    writer.Write(type, value);
    return writer.Take();
}

std::string WriteWrapped(const Type& type, const void* value) {
    std::string json = "{";
    if (!type.IsNull(value)) json += "\"value\":" + Write(type, value);
    return json + "}";
}

}  // namespace Vantrel::Json
