#include "crypto/Crypto.h"

#include <openssl/bn.h>
#include <openssl/core_names.h>
#include <openssl/crypto.h>
#include <openssl/ecdsa.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>
#include <openssl/rand.h>

#include <memory>

#include "base/Error.h"

namespace Vantrel::Crypto {

namespace {

template <auto Free> struct Deleter {
    template <class T> void operator()(T* object) const { Free(object); }
};
template <class T, auto Free> using Owned = std::unique_ptr<T, Deleter<Free>>;

// Keeps the library from cleaning up at the program's end: threads may still be hashing files or talking to a server then, and
// would crash. It runs before all other static data is made, since the library's first use decides.
[[gnu::constructor(101)]] void KeepLibraryReady() { OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr); }

const unsigned char* Unsigned(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }

std::string Digest(const EVP_MD* kind, std::string_view bytes) {
    std::string digest(static_cast<size_t>(EVP_MD_get_size(kind)), '\0');
    if (EVP_Digest(bytes.data(), bytes.size(), reinterpret_cast<unsigned char*>(digest.data()), nullptr, kind, nullptr) != 1) {
        throw Error("Cannot compute a digest");
    }
    return digest;
}

std::function<std::string(size_t)>& RandomSource() {
    [[clang::no_destroy]] static std::function<std::string(size_t)> source;
    return source;
}

Owned<EVP_PKEY, EVP_PKEY_free> ReadKey(std::string_view key) {
    std::string point = "\4" + std::string(key);  // an uncompressed point
    OSSL_PARAM parameters[] = {
        OSSL_PARAM_construct_utf8_string(OSSL_PKEY_PARAM_GROUP_NAME, const_cast<char*>("P-256"), 0),
        OSSL_PARAM_construct_octet_string(OSSL_PKEY_PARAM_PUB_KEY, point.data(), point.size()),
        OSSL_PARAM_construct_end(),
    };
    Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free> context(EVP_PKEY_CTX_new_from_name(nullptr, "EC", nullptr));
    EVP_PKEY* publicKey = nullptr;
    if (EVP_PKEY_fromdata_init(context.get()) != 1 ||
        EVP_PKEY_fromdata(context.get(), &publicKey, EVP_PKEY_PUBLIC_KEY, parameters) != 1) {
        throw Error("The signature key is no point of the curve");
    }
    return Owned<EVP_PKEY, EVP_PKEY_free>(publicKey);
}

}  // namespace

std::string Sha1(std::string_view bytes) { return Digest(EVP_sha1(), bytes); }
std::string Sha256(std::string_view bytes) { return Digest(EVP_sha256(), bytes); }

Sha1Sum::Sha1Sum() : context_(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
    if (EVP_DigestInit_ex(context_.get(), EVP_sha1(), nullptr) != 1) throw Error("Cannot compute a digest");
}

void Sha1Sum::Add(std::string_view bytes) { EVP_DigestUpdate(context_.get(), bytes.data(), bytes.size()); }

std::string Sha1Sum::Finish() {
    std::string digest(20, '\0');
    EVP_DigestFinal_ex(context_.get(), reinterpret_cast<unsigned char*>(digest.data()), nullptr);
    return digest;
}

std::string ToHex(std::string_view bytes) {
    std::string text;
    for (unsigned char byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

std::string RandomBytes(size_t count) {
    if (RandomSource()) return RandomSource()(count);
    std::string bytes(count, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(count)) != 1) {
        throw Error("The system gives no random bytes");
    }
    return bytes;
}
void SetRandomSource(std::function<std::string(size_t)> source) { RandomSource() = std::move(source); }

std::string NewGuid() {
    std::string bytes = RandomBytes(16);
    bytes[6] = static_cast<char>((bytes[6] & 0x0f) | 0x40);  // marks it as a random GUID (version 4)
    bytes[8] = static_cast<char>((bytes[8] & 0x3f) | 0x80);
    std::string text = ToHex(bytes);
    for (size_t place : {20, 16, 12, 8}) text.insert(place, 1, '-');
    return text;
}

std::string ToBase64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // the library adds a zero byte
    EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), Unsigned(bytes), static_cast<int>(bytes.size()));
    text.pop_back();
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    // The library would also take white space, and padding in the middle.
    bool isPlain = std::ranges::all_of(text.substr(0, text.size() - padding), [](unsigned char letter) {
        return std::isalnum(letter) || letter == '+' || letter == '/';
    });
    if (!isPlain || text.size() % 4 != 0) return std::nullopt;
    std::string bytes(text.size() / 4 * 3, '\0');
    int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()), Unsigned(text), static_cast<int>(text.size()));
    if (size < 0) return std::nullopt;
    bytes.resize(static_cast<size_t>(size) - padding);
    return bytes;
}

bool IsSignedBy(std::string_view key, std::string_view bytes, std::string_view signature) {
    if (key.size() != 64) throw Error("The signature key must have 64 bytes");
    if (signature.size() != 64) throw Error("A signature must have 64 bytes");
    auto publicKey = ReadKey(key);
    Owned<ECDSA_SIG, ECDSA_SIG_free> pair(ECDSA_SIG_new());
    ECDSA_SIG_set0(pair.get(), BN_bin2bn(Unsigned(signature), 32, nullptr), BN_bin2bn(Unsigned(signature) + 32, 32, nullptr));
    unsigned char encoded[80], *end = encoded;
    int size = i2d_ECDSA_SIG(pair.get(), &end);
    Owned<EVP_MD_CTX, EVP_MD_CTX_free> context(EVP_MD_CTX_new());
    return size > 0 && EVP_DigestVerifyInit(context.get(), nullptr, EVP_sha256(), nullptr, publicKey.get()) == 1 &&
           EVP_DigestVerify(context.get(), encoded, static_cast<size_t>(size), Unsigned(bytes), bytes.size()) == 1;
}

}  // namespace Vantrel::Crypto
