#include "support/AccountService.h"

#include <openssl/ec.h>
#include <openssl/evp.h>
#include <openssl/x509.h>

#include <algorithm>
#include <chrono>
#include <fstream>

#include "Values/Base64Url.h"
#include "crypto/Crypto.h"

namespace Vantrel::Testing {

static const unsigned char* Unsigned(const std::string& bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }

namespace {

std::string ToUrlBase64(const std::string& bytes) { return Base64Url::Escape(Crypto::ToBase64(bytes)); }
std::string FromUrlBase64(const std::string& text) { return Crypto::FromBase64(Base64Url::Unescape(text)).value_or(""); }

// A plain signature consists of two numbers of 32 bytes. The library writes each with its length before it and without
// leading zeros, except for one zero if the number would otherwise be negative.
std::string ToPlainSignature(const std::string& encoded) {
    std::string plain;
    for (size_t at = 2; at < encoded.size(); at += 2 + static_cast<unsigned char>(encoded[at + 1])) {
        std::string number = std::string(32, '\0') + encoded.substr(at + 2, static_cast<unsigned char>(encoded[at + 1]));
        plain += number.substr(number.size() - 32);
    }
    return plain;
}
std::string ToEncodedSignature(const std::string& plain) {
    std::string numbers;
    for (size_t start : {0, 32}) {
        std::string number = plain.substr(std::min(start, plain.size()), 32);
        number.erase(0, number.find_first_not_of('\0'));
        if (number.empty() || static_cast<unsigned char>(number[0]) > 127) number.insert(0, 1, '\0');
        (numbers += '\2') += static_cast<char>(number.size());
        numbers += number;
    }
    return std::string{'0', static_cast<char>(numbers.size())} + numbers;
}

// Escapes a text, since users can put anything into an address.
std::string ToHtml(const std::string& text) {
    std::string html;
    for (char c : text) {
        const char* name = c == '&' ? "&amp;" : c == '<' ? "&lt;" : c == '"' ? "&quot;" : nullptr;
        name ? html += name : html += c;
    }
    return html;
}

constexpr const char* Style = R"(<!doctype html>
<meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Vantrel</title>
<style>
body { font: 18px sans-serif; color: #dfe6ff; background: #151b30; display: grid; place-content: center; min-height: 95vh }
h1, p { text-align: center }
a, button, input { display: block; box-sizing: border-box; width: 100%; margin: 12px 0; padding: 16px 48px; border: 0;
    border-radius: 12px; font: inherit; text-align: center; text-decoration: none }
a, button { color: #151b30; background: #8fdcff; cursor: pointer }
a:hover, button:hover { background: #fff }
input { color: inherit; background: #28304f }
</style>
)";

// The form submits the name to this same page, together with the queries of the first request.
std::string MakeNameForm(const Request& request) {
    std::string form = "<form>\n";
    for (const char* query : {"state", "challenge"}) {
        form += std::string("<input type=\"hidden\" name=\"") + query + "\" value=\"" + ToHtml(request.queries.at(query));
        form += "\">\n";
    }
    return form + R"(<input name="name" placeholder="Your name" maxlength="24" pattern=".*\S.*" required autofocus>
<button>Sign in</button>
</form>
<p>That is all: your account stays on this machine.</p>
<p>Or be one of those who are here already:</p>
)";
}

}  // namespace

std::string MakePage(
    const std::string& title, const std::vector<std::pair<std::string, std::string>>& links, const std::string& between) {
    std::string page = Style + ("<h1>" + ToHtml(title) + "</h1>\n" + between);
    for (auto& [link, words] : links) page += "<a href=\"" + ToHtml(link) + "\">" + ToHtml(words) + "</a>\n";
    return page;
}

AccountService::AccountService() : key_(EVP_EC_gen("P-256")) {
    struct {
        const char *id, *handle, *name, *shape, *color;
    } users[] = {{"7", "0042", "Ann", "hat", "#FF8800"}, {"8", "0043", "Ben", "fish", "#2288FF"},
        {"9", "0044", "千代", "paw", "#CC3366"}};
    for (auto& user : users) AddUser(user.id, user.handle, user.name, user.shape, user.color);
    UpdatePublicKey();
}
AccountService::~AccountService() { EVP_PKEY_free(static_cast<EVP_PKEY*>(key_)); }

void AccountService::AddUser(const std::string& id, const std::string& handle, const std::string& name, const char* shape,
    const char* color) {
    profiles_[handle] = {{"id", id}, {"handle", handle}, {"name", name}, {"avatarType", "default"},
        {"avatarForegroundType", shape}, {"avatarForegroundColor", color}, {"avatarBackgroundType", "default"},
        {"avatarBackgroundColor", "#FFFFFF"}, {"bannerType", "none"}, {"aboutMe", ""}, {"favorites", Json::array()}};
}

void AccountService::UpdatePublicKey() {
    unsigned char* point = nullptr;
    size_t size = EVP_PKEY_get1_encoded_public_key(static_cast<EVP_PKEY*>(key_), &point);
    std::string key(reinterpret_cast<char*>(point), size);
    OPENSSL_free(point);
    keyX = ToUrlBase64(key.substr(1, 32));
    keyY = ToUrlBase64(key.substr(33));
}

void AccountService::KeepIn(const std::filesystem::path& file) {
    std::lock_guard lock(mutex_);
    file_ = file;
    Json kept = Json::parse(std::ifstream(file), nullptr, false);
    if (!kept.is_object()) return Save();
    profiles_ = kept["profiles"];
    tokens_ = kept["tokens"];
    signInCount_ = kept["signIns"];
    lastHandle_ = kept["lastHandle"];
    std::string bytes = FromUrlBase64(kept["key"]);
    const unsigned char* next = Unsigned(bytes);
    EVP_PKEY_free(static_cast<EVP_PKEY*>(std::exchange(key_, nullptr)));
    key_ = d2i_AutoPrivateKey(nullptr, &next, static_cast<long>(bytes.size()));
    UpdatePublicKey();
}

void AccountService::UseKeyOf(const std::filesystem::path& file) {
    AccountService other;
    other.KeepIn(file);
    std::lock_guard lock(mutex_);
    std::swap(key_, other.key_);
    UpdatePublicKey();
    Save();
}

void AccountService::Save() const {
    if (file_.empty()) return;
    unsigned char* encoded = nullptr;
    int size = i2d_PrivateKey(static_cast<EVP_PKEY*>(key_), &encoded);
    std::string key(reinterpret_cast<char*>(encoded), static_cast<size_t>(size));
    OPENSSL_free(encoded);
    Json kept = {{"key", ToUrlBase64(key)}, {"profiles", profiles_}, {"tokens", tokens_}, {"signIns", signInCount_},
        {"lastHandle", lastHandle_}};
    auto next = file_;
    std::ofstream file(next += ".new");
    using std::filesystem::perms;
    std::filesystem::permissions(next, perms::owner_read | perms::owner_write);  // before the key is in it
    file << kept.dump();
    file.close();
    if (file) std::filesystem::rename(next, file_);
}

Json AccountService::Profile(const std::string& handle) const {
    std::lock_guard lock(mutex_);
    return profiles_.at(handle);
}
Json AccountService::SignIn(const std::string& handle) {
    std::lock_guard lock(mutex_);
    return GiveToken(handle);
}
bool AccountService::HasSigned(const std::string& statement, const std::string& signature) const {
    std::lock_guard lock(mutex_);
    std::string encoded = ToEncodedSignature(FromUrlBase64(signature));
    EVP_MD_CTX* context = EVP_MD_CTX_new();
    EVP_DigestVerifyInit(context, nullptr, EVP_sha256(), nullptr, static_cast<EVP_PKEY*>(key_));
    int isSigned = EVP_DigestVerify(context, Unsigned(encoded), encoded.size(), Unsigned(statement), statement.size());
    EVP_MD_CTX_free(context);
    return isSigned == 1;
}

Answer AccountService::AnswerTo(const Request& request) {
    std::lock_guard lock(mutex_);
    std::string path = request.path;
    auto cutPrefix = [&](const std::string& start) {
        bool hasPrefix = path.starts_with(start);
        if (hasPrefix) path = path.substr(start.size());
        return hasPrefix;
    };
    if (cutPrefix("/users/handle/")) {
        auto profile = profiles_.find(path);
        return profile != profiles_.end() ? Answer{200, profile->second.dump()}
                                          : Answer{404, R"({"message":"No such user"})"};
    }
    if (cutPrefix("/user/login/")) {
        if (request.method == "POST") return FinishSignIn(path, request);
        return {200, BeginSignIn(path.substr(0, path.find('/')), request), {{"Content-Type", "text/html"}}};
    }
    auto token = tokens_.find(request.Header("vantrel-user-token"));
    if (token == tokens_.end() || profiles_[token->second]["id"] != request.Header("vantrel-user-id")) {
        return {401, R"({"message":"Sign in"})"};
    }
    Json& profile = profiles_[token->second];
    if (cutPrefix("/user/authenticate/")) return Sign(path, request, profile);
    if (cutPrefix("/user/logout") || cutPrefix("/user/delete")) {
        std::string answer = profile.dump(), handle = token->second;
        tokens_.erase(token);
        if (path.empty() && request.path.ends_with("delete")) {
            profiles_.erase(handle);
            std::erase_if(tokens_, [&](auto& other) { return other.second == handle; });
        }
        Save();
        return {200, answer};
    }
    if (cutPrefix("/user/edit/")) {
        Json edit = Json::parse(request.body);  // has only the members to be changed
        for (const char* fixed : {"id", "handle"}) edit.erase(fixed);
        profile.update(edit);
        Save();
    } else if (path != "/user/info") {
        return {404, R"({"message":"Not found"})"};
    }
    return {200, Json{{"profile", profile}}.dump()};
}

// The page offers a form for a name, and a link for each existing user. There is no password.
std::string AccountService::BeginSignIn(const std::string& provider, const Request& request) {
    auto linkFor = [&](const std::string& handle) {
        std::string code = "code" + std::to_string(++codeCount_);
        startedSignIns_[code] = {provider, request.queries.at("challenge"), handle};
        return "vantrel://login?provider=" + provider + "&state=" + request.queries.at("state") + "&code=" + code;
    };
    if (auto name = request.queries.find("name"); name != request.queries.end()) {
        std::string link = linkFor(FindOrAdd(name->second));
        return MakePage("Welcome, " + name->second + "!", {{link, "Go on in Vantrel"}}) +
            "<meta http-equiv=\"refresh\" content=\"0;url=" + ToHtml(link) + "\">\n";
    }
    std::vector<std::pair<std::string, std::string>> links;
    for (auto& [handle, profile] : profiles_) {
        links.push_back({linkFor(handle), profile["name"].get<std::string>() + "#" + handle});
    }
    return MakePage("Who are you?", links, MakeNameForm(request));
}
std::string AccountService::FindOrAdd(const std::string& name) {
    auto known = std::ranges::find_if(profiles_, [&](auto& row) { return row.second["name"] == name; });
    if (known != profiles_.end()) return known->first;
    std::string handle = std::to_string(++lastHandle_);
    handle.insert(0, 4 - std::min<size_t>(4, handle.size()), '0');
    AddUser(handle, handle, name, "player", "#22AA88");
    Save();
    return handle;
}
std::string AccountService::LinkOn(const std::string& page) {
    size_t start = page.find("<a href=\"") + 9;
    std::string link = page.substr(start, page.find('"', start) - start);
    for (size_t at; (at = link.find("&amp;")) != link.npos;) link.erase(at + 1, 4);
    return link;
}

Answer AccountService::FinishSignIn(const std::string& provider, const Request& request) {
    Json body = Json::parse(request.body);
    auto started = startedSignIns_.extract(body["code"].get<std::string>());
    if (!started || started.mapped().provider != provider ||
        started.mapped().challenge != ToUrlBase64(Crypto::Sha256(FromUrlBase64(body["verifier"])))) {
        return {400, R"({"message":"Not what was begun"})"};
    }
    return {200, GiveToken(started.mapped().handle).dump()};
}

Json AccountService::GiveToken(const std::string& handle) {
    std::string token = "token" + std::to_string(++signInCount_);
    tokens_[token] = handle;
    Save();
    return {{"created", signInCount_ == 1}, {"token", token}, {"userInfo", {{"profile", profiles_.at(handle)}}},
        {"type", "success"}};
}

std::string AccountService::Sign(const std::string& bytes) {
    std::string encoded(80, '\0');
    EVP_MD_CTX* context = EVP_MD_CTX_new();
    size_t size = encoded.size();
    EVP_DigestSignInit(context, nullptr, EVP_sha256(), nullptr, static_cast<EVP_PKEY*>(key_));
    EVP_DigestSign(context, reinterpret_cast<unsigned char*>(encoded.data()), &size, Unsigned(bytes), bytes.size());
    EVP_MD_CTX_free(context);
    encoded.resize(size);
    return Crypto::ToBase64(ToPlainSignature(encoded));
}
Json AccountService::SignStatement(const Json& statement) {
    std::lock_guard lock(mutex_);
    std::string bytes = statement.dump();
    return {{"authentication", Crypto::ToBase64(bytes)}, {"signature", Sign(bytes)}};
}

Answer AccountService::Sign(const std::string& target, const Request& request, const Json& profile) {
    using namespace std::chrono;
    std::string type = "authenticate" + target;
    type[12] = static_cast<char>(std::toupper(type[12]));
    Json statement = {{"type", type}, {"time", duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count()}};
    statement.update(Json::parse(request.body));
    statement["userProfile"] = profile;
    std::string bytes = statement.dump(1);  // unusual white space: clients must verify these very bytes
    return {200, bytes, {{"Vantrel-Signature", Sign(bytes)}}};
}

}  // namespace Vantrel::Testing
