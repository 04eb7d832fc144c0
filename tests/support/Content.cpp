#include "support/Content.h"

#include <boost/beast/zlib/inflate_stream.hpp>
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <ranges>
#include <sstream>
#include <stdexcept>

#include "crypto/Crypto.h"
#include "web/Uri.h"

namespace Vantrel::Testing {

std::string HashOf(const std::string& bytes) { return Crypto::ToHex(Crypto::Sha1(bytes)); }

std::string Escape(const std::string& name) { return Web::Escape(name); }

std::vector<std::string> Split(const std::string& text, char mark) {
    std::vector<std::string> pieces;
    std::istringstream stream(text);
    for (std::string piece; std::getline(stream, piece, mark);) pieces.push_back(piece);
    return pieces;
}

bool Matches(const std::string& pattern, const std::string& path) {
    auto a = Split(pattern, '/'), b = Split(path, '/');
    return a.size() == b.size() &&
        std::equal(a.begin(), a.end(), b.begin(), [](auto& x, auto& y) { return x == "*" || x == y; });
}

int64_t Now() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

namespace {

unsigned Number(const std::string& bytes, size_t at, int size) {
    unsigned number = 0;
    while (size--) number = number << 8 | static_cast<unsigned char>(bytes.at(at + static_cast<size_t>(size)));
    return number;
}

std::string Inflate(const std::string& packed, size_t size) {
    namespace zlib = boost::beast::zlib;
    std::string bytes(size, '\0');
    zlib::inflate_stream stream;
    zlib::z_params z{};
    z.next_in = packed.data();
    z.avail_in = packed.size();
    z.next_out = bytes.data();
    z.avail_out = size;
    boost::system::error_code error;
    stream.write(z, zlib::Flush::finish, error);
    if (z.avail_out) throw std::runtime_error("The package is damaged");
    return bytes;
}

const std::string Repository = "vantrel/repository/";

struct Kind {
    const char* path;
    int version;
    const char *texts, *resources;  // members besides name, title, author and tags
};
constexpr Kind Kinds[] = {
    {"posts", 1, "", ""},
    {"playlists", 1, "subtitle", ""},
    {"levels", 1, "artists", "cover bgm data"},
    {"skins", 4, "subtitle", "thumbnail data texture"},
    {"backgrounds", 2, "subtitle", "thumbnail data image configuration"},
    {"effects", 5, "subtitle", "thumbnail data audio"},
    {"particles", 3, "subtitle", "thumbnail data texture"},
    {"engines", 13, "subtitle", "thumbnail playData watchData previewData tutorialData configuration"},
    {"replays", 1, "subtitle", "data configuration"},
    {"users", 0, "", ""},
    {"rooms", 0, "subtitle", ""},
};

}  // namespace

std::string Resource::Bytes() const { return size ? Inflate(stored, size) : stored; }

// Does without the client's reader: a test compares what both find in a package that the client has written.
Content Content::FromPackage(const std::string& file) {
    std::string bytes(std::filesystem::exists(file) ? std::filesystem::file_size(file) : 0, '\0');
    std::ifstream(file, std::ios::binary).read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    size_t end = bytes.rfind("PK\5\6");
    if (end == bytes.npos) throw std::runtime_error(file + " is no package");
    Content content;
    size_t place = Number(bytes, end + 16, 4);
    for (unsigned left = Number(bytes, end + 10, 2); left; --left) {
        unsigned method = Number(bytes, place + 10, 2), packed = Number(bytes, place + 20, 4),
                 size = Number(bytes, place + 24, 4);
        unsigned name = Number(bytes, place + 28, 2), rest = Number(bytes, place + 30, 2) + Number(bytes, place + 32, 2);
        size_t local = Number(bytes, place + 42, 4);
        size_t data = local + 30 + Number(bytes, local + 26, 2) + Number(bytes, local + 28, 2);
        Resource entry{bytes.substr(data, packed), method ? size : 0};
        std::string path = bytes.substr(place + 46, name);
        if (path.starts_with(Repository)) content.resources[path.substr(Repository.size())] = std::move(entry);
        else content.documents[path] = Json::parse(entry.Bytes());
        place += 46 + name + rest;
    }
    return content;
}

std::map<std::string, std::string> Content::Entries() const {
    std::map<std::string, std::string> entries;
    for (auto& [path, document] : documents) entries[path] = document.dump();
    for (auto& [hash, resource] : resources) entries[Repository + hash] = resource.Bytes();
    return entries;
}

Json Content::AddResource(const std::string& bytes) {
    std::string hash = HashOf(bytes);
    resources[hash] = {bytes};
    return {{"hash", hash}, {"url", "/" + Repository + hash}};
}

Json Content::MakeItem(const std::string& kind, const std::string& name) {
    auto traits = std::ranges::find(Kinds, kind, [](auto& row) { return std::string(row.path); });
    if (traits == std::end(Kinds)) throw std::runtime_error("There are no " + kind);
    Json item = {{"name", name}, {"version", traits->version}, {"title", "Title of " + name}, {"author", "Ann#1234"},
        {"tags", Json::array()}};
    if (!traits->version) {
        item.erase("version"), item.erase("author");
        kind == "users" ? item["handle"] = "1234" : item["master"] = "Ann#1234";
    }
    if (*traits->texts) item[traits->texts] = "Some " + std::string(traits->texts);
    if (kind == "posts") item["time"] = 0;
    if (kind == "playlists") item["levels"] = Json::array({MakeItem("levels", name + "-level")});
    if (kind == "replays") item["level"] = MakeItem("levels", name + "-level");
    if (kind == "levels") {
        item["rating"] = 12.5;
        item["engine"] = MakeItem("engines", name + "-engine");
        for (const char* use : {"useSkin", "useBackground", "useEffect", "useParticle"}) item[use] = {{"useDefault", true}};
    }
    if (kind == "engines") {
        for (const char* part : {"skin", "background", "effect", "particle"}) {
            item[part] = MakeItem(part + std::string("s"), name + "-" + part);
        }
    }
    std::istringstream resources(traits->resources);
    for (std::string member; resources >> member;) item[member] = AddResource(name + "/" + member);
    return item;
}

static const Json Leaderboards = Json::array({{{"name", "score"}, {"title", "#ARCADE_SCORE"}}});

void Content::AddItem(const std::string& kind, const Json& item, const std::string& description) {
    std::string path = "vantrel/" + kind + "/", type = kind.substr(0, kind.size() - 1);
    Json& list = documents[path + "list"];
    if (list.is_null()) list = {{"pageCount", 1}, {"items", Json::array()}};
    list["items"].push_back(item);

    Json& info = documents[path + "info"];
    if (info.is_null())
        info["sections"] = Json::array({{{"itemType", type}, {"title", "#NEWEST"}, {"items", Json::array()}}});
    Json& newest = info["sections"][0];
    if (newest.contains("items") && newest["items"].size() < 5) newest["items"].push_back(item);
    documents[path + Escape(item["name"])] = {{"item", item}, {"description", description}, {"actions", Json::array()},
        {"hasCommunity", true}, {"leaderboards", kind == "levels" ? Leaderboards : Json::array()},
        {"sections", Json::array()}};
}

Content Content::Sample() {
    Content content;
    for (auto& kind : Kinds) {
        std::string path = kind.path, name = "test-" + path.substr(0, path.size() - 1);
        content.AddItem(path, content.MakeItem(path, name), "A description");
        content.documents["vantrel/" + path + "/" + name]["leaderboards"] = Leaderboards;
    }
    return content;
}

Content Content::SampleServer() {
    auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    Content content = FromPackage(folder / "samples.kvx");
    for (const char* package : {"server.kvx", "languages.kvx"}) {
        Content more = FromPackage(folder / package);
        content.resources.merge(more.resources);
        for (auto& [path, document] : more.documents) {
            Json& existing = content.documents[path];
            if (existing.is_null()) {
                existing = std::move(document);
            } else if (path.ends_with("/list")) {
                for (auto& item : document["items"]) existing["items"].push_back(item);
            } else {
                existing.update(document);  // adds members to a document that is already there
            }
        }
    }
    content.Complete();
    return content;
}

void Content::Complete() {
    auto expandName = [&](Json& json, const std::string& kind) {
        if (json.is_string()) json = Json(documents.at("vantrel/" + kind + "/" + Escape(json))["item"]);
    };
    int64_t now = Now();
    ForEach([&](Json& json) {
        for (auto& [member, value] : json.items()) {
            if (member == "engine") expandName(value, "engines");
            if (member == "level") expandName(value, "levels");
            if (member == "authorUser" || member == "playerUser") expandName(value, "users");
            if (member == "time" && value < 0) value = now + value.get<int64_t>();
            if (member != "levels") continue;
            for (auto& level : value) expandName(level, "levels");
        }
    });
}

const Json* Content::Find(const std::string& path) const {
    auto exact = documents.find(path);
    if (exact != documents.end()) return &exact->second;
    // A "*" sorts before all names, so going backwards finds the more specific patterns first.
    for (auto& [pattern, document] : documents | std::views::reverse) {
        if (pattern.contains('*') && Matches(pattern, path)) return &document;
    }
    return nullptr;
}
Json& Content::Edit(const std::string& path) {
    const Json* found = Find(path);
    if (!found) throw std::runtime_error("There is no " + path);
    return documents.try_emplace(path, *found).first->second;
}

void Content::ForEach(const std::function<void(Json&)>& change) {
    auto visit = [&](auto& self, Json& json) -> void {
        if (json.is_object()) change(json);
        if (!json.is_structured()) return;
        for (auto& inner : json) self(self, inner);
    };
    for (auto& [path, document] : documents) visit(visit, document);
}
void Content::SetSource(const std::string& address) {
    ForEach([&](Json& json) {
        if (json.contains("name") && json.contains("tags")) json["source"] = address;
    });
}
void Content::ForgetHashes() {
    ForEach([](Json& json) {
        if (json.contains("url")) json.erase("hash");
    });
}

}  // namespace Vantrel::Testing
