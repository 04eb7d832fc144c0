#include "support/AccountService.h"

#include <openssl/ec.h>
#include <openssl/evp.h>

#include <algorithm>
#include <chrono>

namespace Vantrel::Testing {

namespace {

const unsigned char* Unsigned(const std::string& bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }

std::string ToBase64(const std::string& bytes) {
    std::string text(bytes.size() / 3 * 4 + 5, '\0');
    auto* into = reinterpret_cast<unsigned char*>(text.data());
    int size = EVP_EncodeBlock(into, Unsigned(bytes), static_cast<int>(bytes.size()));
    return text.substr(0, static_cast<size_t>(size));
}
std::string ToUrlBase64(const std::string& bytes) {
    std::string text = ToBase64(bytes);
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text.substr(0, text.find('='));
}
std::string FromUrlBase64(std::string text) {
    std::ranges::replace(text, '-', '+');
    std::ranges::replace(text, '_', '/');
    size_t size = text.size() * 3 / 4;
    text.append((4 - text.size() % 4) % 4, '=');
    std::string bytes(text.size() / 4 * 3, '\0');
    EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()), Unsigned(text), static_cast<int>(text.size()));
    return bytes.substr(0, size);
}

std::string Sha256(const std::string& bytes) {
    std::string digest(32, '\0');
    EVP_Digest(bytes.data(), bytes.size(), reinterpret_cast<unsigned char*>(digest.data()), nullptr, EVP_sha256(), nullptr);
    return digest;
}

// The two numbers of a signature, from the form in which the library writes them: each with its length before it, without
// leading zeros, and with one zero where it would read as negative.
std::string ToPlainSignature(const std::string& encoded) {
    std::string plain;
    for (size_t at = 2; at < encoded.size(); at += 2 + static_cast<unsigned char>(encoded[at + 1])) {
        std::string number = std::string(32, '\0') + encoded.substr(at + 2, static_cast<unsigned char>(encoded[at + 1]));
        plain += number.substr(number.size() - 32);
    }
    return plain;
}

}  // namespace

AccountService::AccountService()
    : profile_{{"id", "7"}, {"handle", "0042"}, {"name", "Ann"}, {"avatarType", "default"}, {"avatarForegroundType", "hat"},
          {"avatarForegroundColor", "#FF8800"}, {"avatarBackgroundType", "default"}, {"avatarBackgroundColor", "#FFFFFF"},
          {"bannerType", "none"}, {"aboutMe", ""}, {"favorites", Json::array()}},
      key_(EVP_EC_gen("P-256")) {
    unsigned char* point = nullptr;
    size_t size = EVP_PKEY_get1_encoded_public_key(static_cast<EVP_PKEY*>(key_), &point);
    std::string key(reinterpret_cast<char*>(point), size);
    OPENSSL_free(point);
    keyX = ToUrlBase64(key.substr(1, 32));
    keyY = ToUrlBase64(key.substr(33));
}
AccountService::~AccountService() { EVP_PKEY_free(static_cast<EVP_PKEY*>(key_)); }

Json AccountService::Profile() const {
    std::lock_guard lock(mutex_);
    return profile_;
}
bool AccountService::HasSigned(const std::string& statement, const std::string& signature) const {
    std::lock_guard lock(mutex_);
    auto found = signed_.find(signature);
    return found != signed_.end() && found->second == statement;
}

Answer AccountService::Find(const Request& request) {
    std::lock_guard lock(mutex_);
    std::string path = request.path;
    auto take = [&](const std::string& start) {
        bool isTaken = path.starts_with(start);
        if (isTaken) path = path.substr(start.size());
        return isTaken;
    };
    if (!path.starts_with("/user")) return {404, R"({"message":"Not found"})"};
    if (take("/users/handle/")) {
        return path == "0042" ? Answer{200, profile_.dump()} : Answer{404, R"({"message":"No such user"})"};
    }
    if (take("/user/login/")) return SignIn(path, request);
    if (token_.empty() || request.Header("vantrel-user-token") != token_ || request.Header("vantrel-user-id") != "7") {
        return {401, R"({"message":"Sign in"})"};
    }
    if (take("/user/authenticate/")) return Sign(path, request);
    if (take("/user/logout") || take("/user/delete")) {
        token_ = "";
        return {200, profile_.dump()};
    }
    if (take("/user/edit/")) profile_.update(Json::parse(request.body));  // each edit bears the names of what it changes
    return {200, Json{{"profile", profile_}}.dump()};
}

Answer AccountService::SignIn(const std::string& provider, const Request& request) {
    if (request.method == "GET") {
        std::string code = "code" + std::to_string(++signIns_), name = provider.substr(0, provider.find('/'));
        begun_[code] = name + request.queries.at("challenge");
        return {200, "vantrel://login?provider=" + name + "&state=" + request.queries.at("state") + "&code=" + code};
    }
    Json body = Json::parse(request.body);
    auto begun = begun_.extract(body["code"].get<std::string>());
    if (!begun || begun.mapped() != provider + ToUrlBase64(Sha256(FromUrlBase64(body["verifier"])))) {
        return {400, R"({"message":"Not what was begun"})"};
    }
    Json answer = {{"created", token_.empty() && signIns_ == 1}, {"token", token_ = "token" + std::to_string(signIns_)},
        {"userInfo", {{"profile", profile_}}}, {"type", "success"}};
    return {200, answer.dump()};
}

Answer AccountService::Sign(const std::string& target, const Request& request) {
    using namespace std::chrono;
    std::string type = "authenticate" + target;
    type[12] = static_cast<char>(std::toupper(type[12]));
    Json statement = {{"type", type}, {"time", duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count()}};
    statement.update(Json::parse(request.body));
    statement["userProfile"] = profile_;
    std::string bytes = statement.dump(1), encoded(80, '\0');  // in a form that nobody would write again

    EVP_MD_CTX* context = EVP_MD_CTX_new();
    size_t size = encoded.size();
    EVP_DigestSignInit(context, nullptr, EVP_sha256(), nullptr, static_cast<EVP_PKEY*>(key_));
    EVP_DigestSign(context, reinterpret_cast<unsigned char*>(encoded.data()), &size, Unsigned(bytes), bytes.size());
    EVP_MD_CTX_free(context);
    encoded.resize(size);
    std::string signature = ToBase64(ToPlainSignature(encoded));
    signed_[signature] = bytes;
    return {200, bytes, {{"Vantrel-Signature", signature}}};
}

}  // namespace Vantrel::Testing
