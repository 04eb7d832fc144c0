#include "support/ContentServer.h"

#include <boost/beast/core/detail/sha1.hpp>
#include <boost/beast/zlib/inflate_stream.hpp>
#include <chrono>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>
#include <stdexcept>

namespace Vantrel::Testing {

namespace {

constexpr size_t PageSize = 20;

std::string HashOf(const std::string& bytes) {
    boost::beast::detail::sha1_context context;
    unsigned char digest[20];
    boost::beast::detail::init(context);
    boost::beast::detail::update(context, bytes.data(), bytes.size());
    boost::beast::detail::finish(context, digest);
    std::string hash;
    for (unsigned char byte : digest) (hash += "0123456789abcdef"[byte >> 4]) += "0123456789abcdef"[byte & 15];
    return hash;
}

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

// Items name the server that they come from, inner ones too.
void Stamp(Json& json, const std::string& address) {
    if (json.is_object() && json.contains("version") && json.contains("name")) json["source"] = address;
    if (json.is_structured()) {
        for (auto& inner : json) Stamp(inner, address);
    }
}

std::string Escape(const std::string& name) {
    std::string escaped;
    for (unsigned char c : name) {
        if (std::isalnum(c) || std::string_view("-._~").contains(static_cast<char>(c))) escaped += static_cast<char>(c);
        else ((escaped += '%') += "0123456789ABCDEF"[c >> 4]) += "0123456789ABCDEF"[c & 15];
    }
    return escaped;
}

struct Kind {
    const char* path;
    int version;
    const char *texts, *resources;  // its own members, besides name, title, author and tags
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
};

// The fixed answers. "*" stands for one piece of the path; PORT and LATER, a time, are filled in.
struct Row {
    const char *method, *path, *body;
};
constexpr Row Rows[] = {
    {"GET", "/vantrel/info",
        R"({"title":"Test","buttons":[{"type":"authentication"},{"type":"configuration"},{"type":"post"},{"type":"playlist"},)"
        R"({"type":"level"},{"type":"skin"},{"type":"background"},{"type":"effect"},{"type":"particle"},{"type":"engine"},)"
        R"({"type":"replay"}],"configuration":{"options":[{"type":"toggle","query":"mode","name":"Mode","required":false,"def":false}]}})"},
    {"GET", "/vantrel/levels/result/info",
        R"({"submits":[{"type":"score","title":"Submit","requireConfirmation":false,"options":[]}]})"},
    {"POST", "/vantrel/levels/result/submit", R"({"key":"u1","hashes":[]})"},
    {"POST", "/vantrel/levels/result/upload", "{}"},
    {"POST", "/vantrel/rooms/create", R"({"name":"a b/c","key":"rk"})"},
    {"POST", "/vantrel/rooms/*", R"({"url":"ws://127.0.0.1:PORT/room","type":"round","session":"rs"})"},
    {"GET", "/vantrel/*/info", R"({"sections":[]})"},
    {"GET", "/vantrel/*/list", R"({"pageCount":0,"items":[]})"},
    {"POST", "/vantrel/*/create", R"({"key":"k1","hashes":[]})"},
    {"POST", "/vantrel/*/upload", "{}"},
    {"POST", "/vantrel/*/*/submit", R"({"key":"k1","hashes":[]})"},
    {"POST", "/vantrel/*/*/upload", "{}"},
    {"GET", "/vantrel/*/*/community/info",
        R"({"actions":[],"topComments":[{"name":"c1","author":"Ann#1234","time":0,"content":"hi","actions":[]}]})"},
    {"GET", "/vantrel/*/*/community/comments/list",
        R"({"pageCount":1,"comments":[{"name":"c1","author":"Ann#1234","time":0,"content":"hi","actions":[]}]})"},
    {"POST", "/vantrel/*/*/community/submit", R"({"key":"","hashes":[],"shouldUpdateComments":true})"},
    {"POST", "/vantrel/*/*/community/upload", "{}"},
    {"POST", "/vantrel/*/*/community/comments/*/submit", R"({"key":"","hashes":[],"shouldUpdateComments":true})"},
    {"POST", "/vantrel/*/*/community/comments/*/upload", "{}"},
    {"GET", "/vantrel/*/*/leaderboards/*", R"({"topRecords":[{"name":"r1","rank":"1","player":"Ann#1234","value":"1000000"}]})"},
    {"GET", "/vantrel/*/*/leaderboards/*/records/list",
        R"({"pageCount":1,"records":[{"name":"r1","rank":"1","player":"Ann#1234","value":"1000000"}]})"},
    {"GET", "/vantrel/*/*/leaderboards/*/records/*", R"({"replays":[]})"},
    {"POST", "/vantrel/authenticate", R"({"session":"s1","expiration":LATER})"},
};

std::vector<std::string> Split(const std::string& path) {
    std::vector<std::string> pieces;
    std::istringstream stream(path);
    for (std::string piece; std::getline(stream, piece, '/');) pieces.push_back(piece);
    return pieces;
}

bool Matches(const std::string& pattern, const std::string& path) {
    auto a = Split(pattern), b = Split(path);
    return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin(), [](auto& x, auto& y) { return x == "*" || x == y; });
}

void Fill(std::string& text, const std::string& word, const std::string& value) {
    for (size_t at; (at = text.find(word)) != text.npos;) text.replace(at, word.size(), value);
}

}  // namespace

Content Content::FromPackage(const std::string& file) {
    std::ostringstream read;
    read << std::ifstream(file, std::ios::binary).rdbuf();
    std::string bytes = read.str();
    size_t end = bytes.rfind("PK\5\6");
    if (end == bytes.npos) throw std::runtime_error(file + " is no package");
    Content content;
    size_t place = Number(bytes, end + 16, 4);
    for (unsigned left = Number(bytes, end + 10, 2); left; --left) {
        unsigned method = Number(bytes, place + 10, 2), packed = Number(bytes, place + 20, 4), size = Number(bytes, place + 24, 4);
        unsigned name = Number(bytes, place + 28, 2), rest = Number(bytes, place + 30, 2) + Number(bytes, place + 32, 2);
        size_t local = Number(bytes, place + 42, 4);
        size_t data = local + 30 + Number(bytes, local + 26, 2) + Number(bytes, local + 28, 2);
        std::string body = bytes.substr(data, packed);
        content.entries.emplace(bytes.substr(place + 46, name), method ? Inflate(body, size) : body);
        place += 46 + name + rest;
    }
    return content;
}

Json Content::AddResource(const std::string& bytes) {
    std::string hash = HashOf(bytes), path = "vantrel/repository/" + hash;
    entries[path] = bytes;
    return {{"hash", hash}, {"url", "/" + path}};
}

Json Content::MakeItem(const std::string& kind, const std::string& name) {
    auto& traits = *std::ranges::find(Kinds, kind, [](auto& row) { return std::string(row.path); });
    Json item = {{"name", name}, {"version", traits.version}, {"title", "Title of " + name}, {"author", "Ann#1234"}, {"tags", Json::array()}};
    if (*traits.texts) item[traits.texts] = "Some " + std::string(traits.texts);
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
    std::istringstream resources(traits.resources);
    for (std::string member; resources >> member;) item[member] = AddResource(name + "/" + member);
    return item;
}

void Content::AddItem(const std::string& kind, const Json& item, const std::string& description) {
    std::string path = "vantrel/" + kind + "/";
    auto& list = entries[path + "list"];
    Json document = list.empty() ? Json{{"pageCount", 1}, {"items", Json::array()}} : Json::parse(list);
    document["items"].push_back(item);
    list = document.dump();

    Json newest = Json::array();
    for (size_t i = 0; i < std::min<size_t>(5, document["items"].size()); ++i) newest.push_back(document["items"][i]);
    std::string type = kind.substr(0, kind.size() - 1);
    Json section = {{"itemType", type}, {"title", "#NEWEST"}, {"items", newest}};
    entries[path + "info"] = Json{{"sections", Json::array({section})}}.dump();
    entries[path + Escape(item["name"].get<std::string>())] =
        Json{{"item", item}, {"description", description}, {"actions", Json::array()}, {"hasCommunity", true},
            {"leaderboards", Json::array({{{"name", "l"}, {"title", "Top"}}})}, {"sections", Json::array()}}
            .dump();
}

Content Content::Sample() {
    Content content;
    for (auto& kind : Kinds) {
        std::string path = kind.path;
        content.AddItem(path, content.MakeItem(path, "test-" + path.substr(0, path.size() - 1)), "A description");
    }
    return content;
}

ContentServer::ContentServer(Content content, int port) : LocalServer(port), entries_(std::move(content.entries)) {
    for (auto& [path, bytes] : entries_) {
        if (path.starts_with("vantrel/repository/")) continue;
        Json document = Json::parse(bytes);
        Stamp(document, Address());
        bytes = document.dump();
    }
    SetHandler([this](const Request& request) { return Find(request); });
}

Answer ContentServer::Find(const Request& request) {
    if (request.path.starts_with("/user")) return account.Find(request);
    auto pieces = Split(request.path);
    std::string kind = pieces.size() > 2 ? pieces[2] : "";
    if (guarded.contains(kind) && request.Header("vantrel-session") != "s1") return {401, R"({"message":"Sign in"})"};
    if (request.method != "POST") {
        auto entry = entries_.find(request.path.substr(1));
        if (entry != entries_.end()) {
            if (kind == "repository") return {200, entry->second, {{"ETag", "\"" + pieces[3] + "\""}}};
            return pieces.back() == "list" ? FindList(kind, request) : Answer{200, entry->second};
        }
    }
    for (auto& row : Rows) {
        if (request.method != row.method || !Matches(row.path, request.path)) continue;
        bool isSignIn = request.path == "/vantrel/authenticate";
        if (isSignIn && !account.HasSigned(request.body, request.Header("vantrel-signature"))) return {401, R"({"message":"Who?"})"};
        using namespace std::chrono;
        auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
        std::string body = row.body;
        Fill(body, "LATER", std::to_string(now + 3'600'000));
        Fill(body, "PORT", Address().substr(Address().rfind(':') + 1));
        return {200, body};
    }
    return {404, R"({"message":"Not found"})"};
}

Answer ContentServer::FindList(const std::string& kind, const Request& request) const {
    Json whole = Json::parse(entries_.at("vantrel/" + kind + "/list")), items = std::move(whole["items"]);
    bool isEndless = endless.contains(kind);
    auto asked = request.queries.find(isEndless ? "cursor" : "page");
    size_t page = asked == request.queries.end() || asked->second.empty() ? 0 : std::stoul(asked->second);
    size_t pages = (items.size() + PageSize - 1) / PageSize;
    whole["pageCount"] = isEndless ? Json(-1) : Json(pages);
    whole["items"] = Json::array();
    for (size_t i = page * PageSize; i < std::min(items.size(), (page + 1) * PageSize); ++i) whole["items"].push_back(items[i]);
    if (isEndless && page + 1 < pages) whole["cursor"] = std::to_string(page + 1);
    return {200, whole.dump()};
}

}  // namespace Vantrel::Testing
