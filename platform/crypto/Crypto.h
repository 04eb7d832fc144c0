// Digests, random bytes and signatures. Byte sequences are passed as strings. Any thread may call these.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace Vantrel::Crypto {

std::string Sha1(std::string_view bytes);    // 20 bytes
std::string Sha256(std::string_view bytes);  // 32 bytes
std::string ToHex(std::string_view bytes);   // lowercase

// The same as Sha1, for bytes that arrive piece by piece.
class Sha1Sum {
public:
    Sha1Sum();
    void Add(std::string_view bytes);
    std::string Finish();

private:
    std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> context_;
};

// Cryptographically secure random bytes. Tests may replace the system's source with a known one.
std::string RandomBytes(size_t count);
void SetRandomSource(std::function<std::string(size_t)> source);
// As "0f8fad5b-d9cb-469f-a165-70867728950e".
std::string NewGuid();

// The standard alphabet, with padding.
std::string ToBase64(std::string_view bytes);
// Nothing if the text is not valid in this form.
std::optional<std::string> FromBase64(std::string_view text);

// Checks a signature (r, then s) of these bytes with a public key (x, then y), on the curve P-256 with SHA-256. Each
// number has 32 bytes, big-endian. Throws for any other length, and if the key is not a point of the curve.
bool IsSignedBy(std::string_view key, std::string_view bytes, std::string_view signature);

}  // namespace Vantrel::Crypto
