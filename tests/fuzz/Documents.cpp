// Documents come from strangers. This writes random ones that nearly fit their records. If one can be read, it must not
// change when it is written and read again. If it is valid, all functions must work on it.
#include <cstdlib>

#include "Core/BackgroundData.h"
#include "Core/CollectionData.h"
#include "Core/EffectData.h"
#include "Core/EngineConfiguration.h"
#include "Core/EngineData.h"
#include "Core/Items.h"
#include "Core/LevelData.h"
#include "Core/ParticleData.h"
#include "Core/ReplayData.h"
#include "Core/Server/ServerInfo.h"
#include "Core/Server/ServerItemCommunity.h"
#include "Core/Server/ServerItems.h"
#include "Core/SkinData.h"
#include "Json/Json.h"
#include "Json/RecordTable.h"
#include "Json/Validator.h"

using namespace Vantrel;
using namespace Vantrel::Core;
using Json::Kind, Json::Type;

namespace {

class Author {
public:
    Author(const uint8_t* data, size_t size) : at_(data), end_(data + size) {}

    // Returns the first choice when the data runs out, so that every document comes to an end.
    size_t Choose(size_t count) { return at_ < end_ ? *at_++ % count : 0; }

    std::string Write(const Type& type) {
        json_.clear();
        WriteValue(type);
        static constexpr char Signs[] = "{}[]\",:\\0\n-e\x80\xff";  // and a zero byte
        while (Choose(8) == 1) json_[Choose(256) % json_.size()] = Signs[Choose(std::size(Signs))];
        return json_;
    }

private:
    void WriteValue(const Type& type) {
        static constexpr const char* Strange[] = {"null", "true", "-1", "0.5", "1e39", "1e-50", "9223372036854775807", "[]", "{}",
            "\"\"", "\"\\u0041\\n\"", "[[{\"a\":[]}]]", "2147483648", "\"0\"", "-0", "16777217.0000001"};
        if (Choose(64) == 1) return void(json_ += Strange[Choose(std::size(Strange))]);
        switch (type.kind) {
            case Kind::Flag: return void(json_ += Choose(2) ? "true" : "false");
            case Kind::Int: case Kind::Long: case Kind::Enumeration: return void(json_ += std::to_string(Choose(5)));
            case Kind::Float: return void(json_ += std::to_string(Choose(256) * 0.37));
            case Kind::Text: return void((json_ += "\"Ann#") += std::to_string(Choose(9)) + "\"");
            case Kind::Handle: return WriteValue(*type.element);
            case Kind::Array: case Kind::Flags:
                return WriteList('[', ']', Choose(4), [&](size_t) { return WriteValue(*type.element), true; });
            case Kind::Map: return void(json_ += "{}");
            case Kind::Record: return WriteRecord(type.table());
        }
    }

    void WriteRecord(const Json::RecordTable& declared) {
        size_t kind = declared.kindKey ? Choose(declared.kinds.size()) : items_;
        const Json::RecordTable& table = declared.kinds.empty() ? declared : declared.kinds[kind].table();
        size_t place = declared.kindKey ? Choose(table.members.size() + 1) : table.members.size();
        WriteList('{', '}', table.members.size() + (declared.kindKey ? 1 : 0), [&](size_t i) {
            if (i == place) {
                json_ += Join("\"", declared.kindKey, "\":\"", declared.kinds[kind].text, "\"");
                return true;
            }
            auto& member = table.members[i > place ? i - 1 : i];
            if (member.need.hasKey ? Choose(128) == 1 : Choose(2) == 0) return false;
            json_ += member.start;
            if (member.need.items >= 0) items_ = member.need.items;
            if (member.need.namesItems) {
                items_ = Choose(member.type->enumeration().Size());
                json_ += Join("\"", member.type->enumeration().TextOf(int32_t(items_)), "\"").View();
                return true;
            }
            WriteValue(*member.type);
            return true;
        });
    }

    template <class WriteOne> void WriteList(char open, char close, size_t size, WriteOne writeOne) {
        json_ += open;
        for (size_t i = 0; i < size; ++i) {
            if (writeOne(i)) json_ += ',';
        }
        if (json_.back() == ',') json_.pop_back();
        json_ += close;
    }

    const uint8_t *at_, *end_;
    std::string json_;
    size_t items_ = 0;  // the kind of items that do not name it
};

void Check(bool isRight) {
    if (!isRight) std::abort();
}

template <class T> void Try(Author& author) {
    std::string json = author.Write(Json::TypeOf<Json::Document<T>>);
    Json::Document<T> document;
    try {
        document = Json::Deserialize<T>(json);
    } catch (const Json::Failure&) {
        return;
    }
    Json::Check(json);
    std::string written = Json::Serialize(document);
    Check(Json::Serialize(Json::Deserialize<T>(written)) == written);
    Check(document == document);
    ToText(document);
    if (!Validator::IsValid(document)) return;
    if constexpr (std::derived_from<T, IItem>) {
        document->Subtitle(), document->Thumbnail(), document->IsCompatible(), document->CanUpdate(), document->GetHashes();
    }
}

constexpr void (*Documents[])(Author&) = {Try<PostItem>, Try<PlaylistItem>, Try<LevelItem>, Try<ReplayItem>, Try<RoomItem>,
    Try<CollectionData>, Try<LevelData>, Try<SkinData>, Try<BackgroundData>, Try<BackgroundConfiguration>, Try<EffectData>,
    Try<ParticleData>, Try<EngineConfiguration>, Try<EnginePlayData>, Try<EngineWatchData>, Try<EnginePreviewData>,
    Try<EngineTutorialData>, Try<ReplayData>, Try<ReplayConfiguration>,
    Try<Server::ServerInfo>, Try<Server::ServerItemInfo>, Try<Server::ServerItemCommunityInfo>};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Author author(data, size);
    Documents[author.Choose(std::size(Documents))](author);
    return 0;
}
