#include "support/Members.h"

#include <algorithm>
#include <fstream>

#include "files/Gzip.h"

namespace Vantrel::Testing {

namespace {

Json Form(const char* type, const char* title, const char* icon, Json options = Json::array()) {
    return {
        {"type", type}, {"title", title}, {"icon", icon}, {"requireConfirmation", false}, {"options", std::move(options)}};
}
Json TextOption(const char* name, const char* placeholder, bool isRequired = true) {
    return {{"type", "textArea"}, {"query", "content"}, {"name", name}, {"required", isRequired}, {"def", ""},
        {"placeholder", placeholder}, {"limit", 1000}, {"shortcuts", Json::array()}};
}
// Has a default, and is not required: the program treats a required option as missing until it differs from its default.
Json ReasonOption() {
    Json values = Json::array();
    for (const char* reason :
        {"#ILLEGAL_ACTIVITIES", "#CHEATING", "#SPAMMING", "#VERBAL_ABUSE", "#INAPPROPRIATE_LANGUAGE"}) {
        values.push_back({{"name", reason}, {"title", reason}});
    }
    return {{"type", "select"}, {"query", "reason"}, {"name", "#REASON"}, {"required", false}, {"def", "#SPAMMING"},
        {"values", values}};
}
Json DeleteForm() {
    Json form = Form("delete", "#DELETE", "delete");
    form["requireConfirmation"] = true;
    return form;
}

// The number of likes is the title of the first tag that has a heart as its icon.
void ChangeLikes(Json& item, int change) {
    Json& tags = item["tags"];
    auto likes = std::ranges::find_if(tags, [](auto& tag) { return tag.value("icon", "") == "heart"; });
    int count = (likes == tags.end() ? 0 : std::stoi((*likes)["title"].template get<std::string>())) + change;
    if (likes == tags.end()) tags.push_back({{"title", std::to_string(count)}, {"icon", "heart"}});
    else (*likes)["title"] = std::to_string(count);
}

void SetRanks(Json& records) {
    for (size_t i = 0; i < records.size(); ++i) records[i]["rank"] = std::to_string(i + 1);
}

// Adds the URL to every reference that has a hash.
void AddAddresses(Json& json) {
    if (json.is_object() && json.contains("hash")) json["url"] = "/vantrel/repository/" + json["hash"].get<std::string>();
    if (!json.is_structured()) return;
    for (auto& inner : json) AddAddresses(inner);
}

// Every word of forty hexadecimal digits.
std::vector<std::string> HashesIn(const std::string& text) {
    std::vector<std::string> hashes;
    for (size_t start = 0; start < text.size(); ++start) {
        size_t end = std::min(text.find_first_not_of("0123456789abcdef", start), text.size());
        if (end - start == 40) hashes.push_back(text.substr(start, 40));
        start = end;
    }
    return hashes;
}

// A reference to a missing file is an empty object. Nothing else in an item is empty, except for tags.
bool LacksFiles(const Json& item) {
    if (item.is_object() && item.empty()) return true;
    if (!item.is_structured()) return false;
    return std::ranges::any_of(item.items(), [](auto& inner) { return inner.key() != "tags" && LacksFiles(inner.value()); });
}

// Sets a member to a value from a form, converted to the type that the member has.
void SetMember(Json& member, const std::string& value) {
    if (member.is_number()) member = std::stod(value);
    else if (member.is_string()) member = value;
    else if (member.is_object() && member.contains("url")) member = {{"hash", value}};
    else if (member.is_array()) {
        member = Json::array();
        for (auto& tag : Split(value, ',')) member.push_back({{"title", tag}});
    }
}

// The program sends only values that differ from the form's defaults. This sets the default numbers.
void SetDefaults(Json& item, const Json* info, const std::map<std::string, std::string>& values) {
    if (!info || !info->contains("creates") || !values.contains("type")) return;
    for (auto& form : (*info)["creates"]) {
        if (form["type"] != values.at("type")) continue;
        for (auto& option : form["options"]) {
            std::string query = option["query"];
            if (item.contains(query) && option["def"].is_number()) item[query] = option["def"];
        }
    }
}

}  // namespace

std::string Visit::Name() const {
    return member.is_null() ? "Guest" : member["name"].get<std::string>() + "#" + member["handle"].get<std::string>();
}

Answer Members::Submit(const Visit& visit) {
    Json body = Json::parse(visit.request.body);
    Deed deed{
        visit.pieces, visit.Name(), ReadQueries(body["values"].get<std::string>()), body.value("replay", Json()), Now()};

    auto givenItem = deed.values.find("item");
    if (givenItem != deed.values.end() && LacksFiles(Json::parse(givenItem->second))) {
        const char* why = R"(##LOCALIZE:{"en":"Some of its files are missing. Update it in your collection first.",)"
                          R"("ja":"足りないファイルがあります。先にコレクションで更新してください。"})";
        return {400, Json{{"message", why}}.dump()};
    }
    std::string all = deed.replay.dump();
    for (auto& [query, value] : deed.values) all += " " + value;
    for (auto& hash : HashesIn(all)) {
        bool isKnown = content_.resources.contains(hash) || std::ranges::count(deed.hashes, hash);
        if (!isKnown) deed.hashes.push_back(hash);
    }
    std::string key = "k" + std::to_string(++keyCount_);
    Json answer = {{"key", key}, {"hashes", deed.hashes}};
    if (deed.hashes.empty()) answer.update(Finish(deed));
    else waitingDeeds_[key] = std::move(deed);
    return {200, answer.dump()};
}

Answer Members::Upload(const Visit& visit) {
    auto deed = waitingDeeds_.extract(visit.request.Header("vantrel-upload-key"));
    if (!deed) return {200, "{}"};
    for (auto& hash : deed.mapped().hashes) {
        auto part = std::ranges::find(visit.request.parts, hash, &Part::fileName);
        if (part == visit.request.parts.end() || part->name != "files" || HashOf(part->body) != hash) {
            return {400, Json{{"message", "This is not the file that was asked for: " + hash}}.dump()};
        }
        content_.resources[hash] = {part->body};
        if (!folder_.empty()) std::ofstream(folder_ / "files" / hash, std::ios::binary) << part->body;
    }
    return {200, Finish(deed.mapped()).dump()};
}

void Members::KeepIn(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder / "files");
    for (auto& file : std::filesystem::directory_iterator(folder / "files")) {
        std::string bytes(file.file_size(), '\0');
        std::ifstream(file.path(), std::ios::binary).read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
        content_.resources[file.path().filename()] = {std::move(bytes)};
    }
    std::ifstream deeds(folder / "deeds");
    for (std::string line; std::getline(deeds, line);) {
        Json deed = Json::parse(line, nullptr, false);
        if (!deed.is_discarded()) Do({deed["pieces"], deed["member"], deed["values"], deed["replay"], deed["time"], {}});
    }
    folder_ = folder;
}

Json Members::Finish(const Deed& deed) {
    Json answer = Do(deed);
    if (folder_.empty()) return answer;
    Json line = {{"pieces", deed.pieces}, {"member", deed.member}, {"values", deed.values}, {"replay", deed.replay},
        {"time", deed.time}};
    std::ofstream(folder_ / "deeds", std::ios::app) << line.dump() + "\n";
    return answer;
}

Json Members::Do(const Deed& deed) {
    struct {
        const char* path;
        Json (Members::*act)(const Deed&);
    } const handlers[] = {
        {"levels/result/*", &Members::AddResult},
        {"*/create", &Members::Create},
        {"*/upload", &Members::Create},
        {"*/*/submit", &Members::ActOnItem},
        {"*/*/community/submit", &Members::Comment},
        {"*/*/community/comments/*/submit", &Members::ActOnComment},
    };
    std::string path;
    for (auto& piece : deed.pieces) path += (path.empty() ? "" : "/") + piece;
    auto handler = std::ranges::find_if(handlers, [&](auto& row) { return Matches(row.path, path); });
    return handler == std::end(handlers) ? Json::object() : (this->*handler->act)(deed);
}

// Copies the first item that no member has created, and sets the values from the form. Instead, a form can give a whole item
// as "item".
Json Members::Create(const Deed& deed) {
    const std::string& kind = deed.pieces[0];
    const Json& items = (*content_.Find("vantrel/" + kind + "/list"))["items"];
    auto givenItem = deed.values.find("item");
    auto model = std::ranges::find_if(
        items, [](auto& item) { return !item["name"].template get<std::string>().starts_with("new-"); });
    if (model == items.end() && givenItem == deed.values.end()) return Json::object();
    Json item = givenItem != deed.values.end() ? Json::parse(givenItem->second) : *model;
    if (givenItem == deed.values.end()) item["tags"] = Json::array();
    if (kind == "posts" && !deed.values.contains("thumbnail")) item.erase("thumbnail");
    if (givenItem == deed.values.end()) SetDefaults(item, content_.Find("vantrel/" + kind + "/info"), deed.values);
    for (auto& [query, value] : deed.values) {
        if (item.contains(query)) SetMember(item[query], value);
    }
    std::string name = "new-" + std::to_string(++nameCount_);
    item["name"] = name;
    item["author"] = deed.member;
    item.erase("authorUser");
    if (item.contains("time")) item["time"] = deed.time;
    AddAddresses(item);
    auto description = deed.values.find("description");
    content_.AddItem(kind, item, description == deed.values.end() ? "" : description->second);
    Json& list = content_.Edit("vantrel/" + kind + "/list")["items"];
    std::rotate(list.begin(), list.end() - 1, list.end());  // the newest comes first
    if (!source_.empty()) content_.SetSource(source_);
    return {{"shouldUpdateInfo", true}, {"shouldNavigateToItem", name}};
}

Json Members::ActOnItem(const Deed& deed) {
    std::string type = deed.values.contains("type") ? deed.values.at("type") : "", path = deed.Item();
    const Json* details = content_.Find(path);
    if (!details) return Json::object();
    std::string name = (*details)["item"]["name"];
    if (type == "like" ? likes_[path].insert(deed.member).second : type == "unlike" && likes_[path].erase(deed.member)) {
        ChangeItem(name, [&](Json& item) { ChangeLikes(item, type == "like" ? 1 : -1); });
        return {{"shouldUpdateItem", true}};
    }
    if (type != "delete" || (*details)["item"]["author"] != deed.member) return Json::object();
    const Json item = (*details)["item"];
    content_.documents.erase(path);
    RemoveFromLists(name);
    if (deed.pieces[0] == "replays") EnterNextBest(item);
    return {{"shouldRemoveItem", true}};
}

void Members::RemoveFromLists(const std::string& name) {
    std::string record = "vantrel/*/*/leaderboards/*/records/" + name;
    std::erase_if(content_.documents, [&](auto& document) { return Matches(record, document.first); });
    content_.ForEach([&](Json& json) {
        for (const char* list : {"items", "levels", "records"}) {
            if (!json.contains(list)) continue;
            std::erase_if(json[list].get_ref<Json::array_t&>(), [&](auto& one) { return one["name"] == name; });
        }
        if (json.contains("records")) SetRanks(json["records"]);
    });
}

// After a player's replay is deleted, their next best one returns to the leaderboards.
void Members::EnterNextBest(const Json& deleted) {
    for (auto& replay : (*content_.Find("vantrel/replays/list"))["items"]) {
        if (replay["author"] == deleted["author"] && replay["level"]["name"] == deleted["level"]["name"]) EnterBoards(replay);
    }
}

void Members::ChangeItem(const std::string& name, const std::function<void(Json&)>& change) {
    content_.ForEach([&](Json& json) {
        if (json.contains("tags") && json["name"] == name) change(json);
    });
}

Json Members::Comment(const Deed& deed) {
    auto content = deed.values.find("content");
    if (content != deed.values.end()) {
        Json& comments = content_.Edit(deed.Item() + "/community/comments/list")["comments"];
        Json comment = {{"name", "new-" + std::to_string(++nameCount_)}, {"author", deed.member}, {"time", deed.time},
            {"content", content->second}, {"actions", Json::array()}};
        comments.insert(comments.begin(), comment);
    }
    return {{"shouldUpdateCommunity", true}, {"shouldUpdateComments", true}};
}

Json Members::ActOnComment(const Deed& deed) {
    Json& comments = content_.Edit(deed.Item() + "/community/comments/list")["comments"];
    auto comment = std::ranges::find_if(comments, [&](auto& one) { return Escape(one["name"]) == deed.pieces[4]; });
    if (comment == comments.end()) return Json::object();
    if (deed.values.contains("content")) {
        Deed reply = deed;
        reply.values["content"] = "@" + (*comment)["author"].get<std::string>() + " " + deed.values.at("content");
        return Comment(reply);
    }
    if ((*comment)["author"] == deed.member) comments.erase(comment);
    return {{"shouldUpdateCommunity", true}, {"shouldUpdateComments", true}};
}

Json Members::AddResult(const Deed& deed) {
    Json replay = deed.replay;
    if (!replay.is_object()) return Json::object();
    replay["name"] = "new-" + std::to_string(nameCount_ + 1);
    replay["author"] = deed.member;
    AddAddresses(replay);
    if (!EnterBoards(replay)) return Json::object();
    ++nameCount_;
    content_.AddItem("replays", replay);
    if (!source_.empty()) content_.SetSource(source_);
    return Json::object();
}

// Takes the scores from the replay's own data. Returns false if that or the level is missing.
bool Members::EnterBoards(const Json& replay) {
    std::string level = "vantrel/levels/" + Escape(replay["level"]["name"]);
    const Json* details = content_.Find(level);
    auto data = content_.resources.find(replay["data"].value("hash", ""));
    if (!details || data == content_.resources.end()) return false;
    Json result = Json::parse(Files::Gunzip(data->second.Bytes()))["result"];
    for (auto& board : (*details)["leaderboards"]) {
        std::string name = board["name"];
        AddRecord(
            level + "/leaderboards/" + Escape(name) + "/records/", replay, result[name == "combo" ? name : "arcadeScore"]);
    }
    return true;
}

// A leaderboard has only the best record of each player.
void Members::AddRecord(const std::string& path, const Json& replay, int value) {
    Json& records = content_.Edit(path + "list")["records"];
    auto valueOf = [](const Json& record) { return std::stoi(record["value"].get<std::string>()); };
    auto earlier = std::ranges::find_if(records, [&](auto& record) { return record["player"] == replay["author"]; });
    if (earlier != records.end() && valueOf(*earlier) >= value) return;
    if (earlier != records.end()) records.erase(earlier);
    auto place = std::ranges::find_if(records, [&](auto& record) { return valueOf(record) < value; });
    Json record = {{"name", replay["name"]}, {"rank", ""}, {"player", replay["author"]}, {"value", std::to_string(value)}};
    records.insert(place, record);
    SetRanks(records);
    content_.documents[path + replay["name"].get<std::string>()] = {{"replays", Json::array({replay})}};
}

void Members::OfferForms(Json& document, const Visit& visit) const {
    std::string name = visit.Name();
    if (document.contains("item")) {
        auto likes = likes_.find("vantrel/" + visit.pieces[0] + "/" + visit.pieces[1]);
        bool isLiked = likes != likes_.end() && likes->second.contains(name);
        Json& actions = document["actions"];
        actions.push_back(isLiked ? Form("unlike", "#FAVORITE", "heart") : Form("like", "#FAVORITE", "heartHollow"));
        actions.push_back(Form("report", "#REPORT", "warning",
            Json::array({ReasonOption(),
                TextOption("#ADDITIONAL_INFORMATION", "#ADDITIONAL_INFORMATION_PLACEHOLDER", false)})));
        if (document["item"].value("author", "") == name) actions.push_back(DeleteForm());
    }
    if (document.contains("topComments")) {
        document["actions"].push_back(
            Form("comment", "#COMMENT", "comment", Json::array({TextOption("#CONTENT", "#COMMENT_PLACEHOLDER")})));
    }
    for (const char* list : {"comments", "topComments"}) {
        if (!document.contains(list)) continue;
        for (auto& comment : document[list]) {
            comment["actions"].push_back(
                Form("reply", "#REPLY", "reply", Json::array({TextOption("#CONTENT", "#REPLY_PLACEHOLDER")})));
            if (comment["author"] == name) comment["actions"].push_back(DeleteForm());
        }
    }
}

}  // namespace Vantrel::Testing
