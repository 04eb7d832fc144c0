#include "support/ContentServer.h"

#include "support/Search.h"
#include "web/Uri.h"

namespace Vantrel::Testing {

namespace {

constexpr size_t PageSize = 20;

// Served if the content has no document of its own for a path.
constexpr std::pair<const char*, const char*> Defaults[] = {
    {"vantrel/info",
        R"({"title":"Test","buttons":[{"type":"authentication"},{"type":"configuration"},{"type":"post"},{"type":"playlist"},)"
        R"({"type":"level"},{"type":"skin"},{"type":"background"},{"type":"effect"},{"type":"particle"},{"type":"engine"},)"
        R"({"type":"replay"}],"configuration":{"options":[{"type":"toggle","query":"mode","name":"Mode","required":false,"def":false}]}})"},
    {"vantrel/levels/result/info",
        R"({"submits":[{"type":"score","title":"Submit","requireConfirmation":false,"options":[]}]})"},
    {"vantrel/rooms/info",
        R"({"creates":[{"type":"room","title":"#CREATE","requireConfirmation":false,"options":[]}],)"
        R"("sections":[{"itemType":"room","title":"#ROOM","searchValues":""}]})"},
    {"vantrel/posts/servers",
        R"({"item":{"name":"servers","version":1,"title":"Server List","time":1766448000000,"author":"Vantrel","tags":[]},)"
        R"("description":"So far there is this one. When you know of another, add it by its address.","actions":[],)"
        R"("hasCommunity":false,"leaderboards":[],"sections":[]})"},
    {"vantrel/*/info", R"({"sections":[]})"},
    {"vantrel/*/list", R"({"pageCount":0,"items":[]})"},
    {"vantrel/*/*/community/comments/list",
        R"({"pageCount":1,"comments":[{"name":"c1","author":"Ann#1234","time":0,"content":"hi","actions":[]}]})"},
    {"vantrel/*/*/leaderboards/*/records/list",
        R"({"pageCount":1,"records":[{"name":"r1","rank":"1","player":"Ann#1234","value":"1000000"}]})"},
    {"vantrel/*/*/leaderboards/*/records/*", R"({"replays":[]})"},
};

Json FirstOf(const Json& items, size_t count) {
    return Json(items.begin(), items.begin() + static_cast<long>(std::min(count, items.size())));
}

// Returns the first language of a localised text, for web pages: they don't know which language the program uses.
std::string FirstLanguageOf(const std::string& text) {
    constexpr std::string_view Start = "##LOCALIZE:";
    return text.starts_with(Start) ? Json::parse(text.substr(Start.size())).front().get<std::string>() : text;
}

Answer Refuse(int status, const std::string& why) { return {status, Json{{"message", why}}.dump()}; }

// The player may limit the difficulty of levels for the whole server. Adds the limit to a section's search, unless the
// search has a lower one.
void LimitRating(Json& section, const std::map<std::string, std::string>& wanted) {
    auto limit = wanted.find("maxRating");
    if (limit == wanted.end() || !section.contains("searchValues")) return;
    std::string search = section["searchValues"];
    auto searchQueries = ReadQueries(search);
    if (searchQueries.contains("maxRating") && std::stod(searchQueries["maxRating"]) <= std::stod(limit->second)) return;
    section["searchValues"] = search + (search.empty() ? "" : "&") + "maxRating=" + limit->second;
}

}  // namespace

ContentServer::ContentServer(Content content, Port port, bool keepsSources, Door door)
    : LocalServer(std::move(port), Door::Closed), content_(std::move(content)) {
    for (auto& [path, document] : Defaults) content_.documents.try_emplace(path, Json::parse(document));
    if (!keepsSources) {
        content_.SetSource(Address());
        members_.SetSource(Address());
    }
    SetHandler([this](const Request& request) { return AnswerTo(request); });
    if (door == Door::Open) Open();
}

ContentServer::~ContentServer() {
    rooms.Stop();
    Stop();
}

void ContentServer::KeepIn(const std::filesystem::path& folder) {
    std::lock_guard lock(mutex_);
    std::filesystem::create_directories(folder);
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
    account.KeepIn(folder / "accounts");
    members_.KeepIn(folder);
}

void ContentServer::EndSessions() {
    std::lock_guard lock(mutex_);
    sessions_.clear();
}

Answer ContentServer::AnswerTo(const Request& request) {
    std::lock_guard lock(mutex_);
    const std::string& path = request.path;
    bool isDocument = content_.documents.contains(path.substr(1));
    bool isAccount = path.starts_with("/user/") || path.starts_with("/users/handle/");
    if (isAccount && !isDocument) return account.AnswerTo(request);  // users without an account here are documents
    if (path == "/room") return rooms.Open(request);
    if (path == "/" || path == "/door") return ServeWelcomePage(request);
    Visit visit{request, Split(path, '/'), nullptr};
    bool isForProgram = visit.pieces.size() > 2 && visit.pieces[1] == "vantrel";
    if (!isForProgram && !isDocument) return LeadIntoProgram(request);
    visit.pieces.erase(visit.pieces.begin(), visit.pieces.begin() + std::min<long>(2, std::ssize(visit.pieces)));
    if (path == "/vantrel/authenticate") return SignIn(request);
    if (auto session = sessions_.find(request.Header("vantrel-session")); session != sessions_.end())
        visit.member = session->second;
    bool isRoom = isForProgram && visit.pieces[0] == "rooms" && visit.pieces.size() == 2;
    bool isPost = request.method == "POST";
    if (visit.member.is_null() && isForProgram && (guarded.contains(visit.pieces[0]) || (hasMembers && isPost && !isRoom))) {
        return Refuse(401, "Sign in");
    }
    if (!isPost) return Get(visit);
    if (isRoom) return EnterRoom(visit);
    if (!isForProgram) return Refuse(404, "Not found");
    return visit.pieces.back() == "upload" ? members_.Upload(visit) : members_.Submit(visit);
}

Answer ContentServer::Get(const Visit& visit) {
    auto& [request, pieces, member] = visit;
    std::string path = request.path.substr(1);
    if (pieces.size() == 2 && pieces[0] == "repository") {
        auto resource = content_.resources.find(pieces[1]);
        if (resource == content_.resources.end()) return Refuse(404, "Not found");
        return {200, resource->second.Bytes(), {{"ETag", "\"" + pieces[1] + "\""}}};
    }
    // An overview may have a separate document for each "type".
    auto type = request.queries.find("type");
    const Json* found = type == request.queries.end() ? nullptr : content_.Find(path + "?type=" + type->second);
    if (!found) found = content_.Find(path);
    if (path.ends_with("/community/info")) {
        Json comments = (*content_.Find(path.substr(0, path.size() - 4) + "comments/list"))["comments"];
        Json info = {{"actions", Json::array()}, {"topComments", FirstOf(comments, 3)}};
        if (hasMembers) members_.OfferForms(info, visit);
        return {200, info.dump()};
    }
    if (pieces.size() == 4 && pieces[2] == "leaderboards") {
        Json records = (*content_.Find(path + "/records/list"))["records"];
        return {200, Json{{"topRecords", FirstOf(records, 5)}}.dump()};
    }
    if (!found) return Refuse(404, "Not found");
    Json document = *found;
    if (path == "vantrel/posts/info") hasShownPosts_ = true;
    if (hasShownPosts_ && path == "vantrel/info" && document.contains("buttons")) {
        for (Json& button : document["buttons"]) button.erase("badgeCount");  // the news has been read
    }
    if (path == "vantrel/rooms/list") document["items"] = rooms.List();
    if (path.ends_with("/list")) {
        bool isOfItems = pieces.size() == 2;
        if (isOfItems) {
            Search(document["items"], request.queries);
            OfferSearches(document, pieces[0]);
        }
        CutPage(document, isOfItems ? pieces[0] : pieces[pieces.size() - 2], request);
    }
    if (document.contains("sections")) {
        for (Json& section : document["sections"]) LimitRating(section, request.queries);
        FillSections(document);
    }
    if (hasMembers) members_.OfferForms(document, visit);
    std::string body = document.dump();
    return {200, body, {{"ETag", "\"" + HashOf(body) + "\""}}};
}

// A list offers the same searches as the overview of its kind.
void ContentServer::OfferSearches(Json& list, const std::string& kind) const {
    const Json& info = *content_.Find("vantrel/" + kind + "/info");
    for (const char* member : {"searches", "quickSearchValues"}) {
        if (info.contains(member)) list[member] = info[member];
    }
}

// Fills each section that has no items with the first results of its search. Skips the page's own item and those already
// found for an earlier section.
void ContentServer::FillSections(Json& document) const {
    std::string ownName = document.contains("item") ? document["item"]["name"] : Json("");
    std::set<std::pair<std::string, std::string>> shown;
    for (auto& section : document["sections"]) {
        if (section.contains("items")) continue;
        std::string kind = section["itemType"];
        Json items = kind == "room" ? rooms.List() : (*content_.Find("vantrel/" + kind + "s/list"))["items"];
        Search(items, ReadQueries(section["searchValues"].get<std::string>()));
        std::erase_if(items.get_ref<Json::array_t&>(),
            [&](auto& item) { return item["name"] == ownName || shown.contains({kind, item["name"]}); });
        section["items"] = FirstOf(items, 8);
        for (auto& item : section["items"]) shown.emplace(kind, item["name"]);
    }
}

void ContentServer::CutPage(Json& document, const std::string& kind, const Request& request) const {
    bool isEndless = endless.contains(kind);
    auto asked = request.queries.find(isEndless ? "cursor" : "page");
    size_t page =
        asked == request.queries.end() || asked->second.empty() ? 0 : std::min(std::stoul(asked->second), 1'000'000ul);
    Json& items = document[kind == "comments" || kind == "records" ? kind : "items"];
    size_t pages = (items.size() + PageSize - 1) / PageSize, start = std::min(page * PageSize, items.size());
    items.erase(items.begin(), items.begin() + static_cast<long>(start));
    items = FirstOf(items, PageSize);
    document["pageCount"] = isEndless ? Json(-1) : Json(pages);
    if (isEndless && page + 1 < pages) document["cursor"] = std::to_string(page + 1);
}

Answer ContentServer::SignIn(const Request& request) {
    bool isSigned = accounts->HasSigned(request.body, request.Header("vantrel-signature"));
    Json statement = isSigned ? Json::parse(request.body) : Json{{"address", ""}};
    // Players may have added this server as "localhost".
    std::string localhostAddress = "http://localhost" + Address().substr(Address().rfind(':'));
    if (statement["address"] != Address() && statement["address"] != localhostAddress) {
        return Refuse(401, "This was not signed for us");
    }
    std::string session = "s" + std::to_string(++signInCount_);
    sessions_[session] = statement["userProfile"];
    return {200, Json{{"session", session}, {"expiration", Now() + 3'600'000}}.dump()};
}

// A web page with links into the program. Through the last one, this server learns who the user is: if they agree, the
// program posts a signed statement about them here.
Answer ContentServer::ServeWelcomePage(const Request& request) {
    std::string place = Address().substr(7);
    if (request.method != "POST") {
        std::string page = MakePage("Come in!",
            {{"vantrel://" + place, "Open this server"}, {"vantrel://" + place + "/levels/info", "See its levels"},
                {"vantrel://external-login/" + place + "/door", "Say who you are"}});
        return {200, page, {{"Content-Type", "text/html"}}};
    }
    bool isSigned = accounts->HasSigned(request.body, request.Header("vantrel-signature"));
    Json statement = isSigned ? Json::parse(request.body) : Json{{"url", ""}};
    if (statement["url"] != Address() + "/door") return Refuse(401, "This was not signed for us");
    return {200, Json{{"message", "Welcome, " + statement["userProfile"]["name"].get<std::string>() + "!"}}.dump()};
}

// Also for browsers: a link that players share names a page of this server, without the "/vantrel" that requests begin with.
// Answers with a link that opens the page in the program.
Answer ContentServer::LeadIntoProgram(const Request& request) {
    auto pieces = Split(request.path, '/');
    const Json* page = pieces.size() == 3 ? content_.Find("vantrel" + request.path) : nullptr;
    if (!page && !request.path.starts_with("/rooms/")) return Refuse(404, "Not found");
    std::string title = page && page->contains("item") ? FirstLanguageOf((*page)["item"]["title"]) : "Come in!";
    std::string body = MakePage(title, {{"vantrel://" + Address().substr(7) + request.target, "Open in Vantrel"}});
    return {200, body, {{"Content-Type", "text/html"}}};
}

Answer ContentServer::EnterRoom(const Visit& visit) {
    if (visit.pieces[1] == "create") return rooms.Create();
    bool isSigned = accounts->HasSigned(visit.request.body, visit.request.Header("vantrel-signature"));
    if (!isSigned) return Refuse(401, "This was not signed");
    std::string name = Web::Unescape(visit.pieces[1]);
    Json statement = Json::parse(visit.request.body);
    bool isForRoom = statement["type"] == "authenticateMultiplayer" && statement["room"] == name;
    if (!isForRoom) return Refuse(401, "This was not signed for the room");
    // The clients in the room check the address too, and would leave because of a player whose address is wrong.
    if (statement["address"] != Address()) return Refuse(400, "To play in rooms, add this server as " + Address());
    return rooms.Join(name, visit.request, Address());
}

}  // namespace Vantrel::Testing
