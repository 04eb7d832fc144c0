// Digests, random bytes and signatures. Bytes are held in texts. Any thread may call these.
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

// The same as Sha1, over bytes that come piece by piece.
class Sha1Sum {
public:
    Sha1Sum();
    void Add(std::string_view bytes);
    std::string Finish();

private:
    std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> context_;
};

// Bytes that nobody can foresee. Tests may put a known source in place of the system's.
std::string RandomBytes(size_t count);
void SetRandomSource(std::function<std::string(size_t)> source);
// As "0f8fad5b-d9cb-469f-a165-70867728950e".
std::string NewGuid();

// The standard alphabet, with padding.
std::string ToBase64(std::string_view bytes);
// Nothing for a text of another form.
std::optional<std::string> FromBase64(std::string_view text);

// Whether the signature (r, then s, 32 bytes each, the highest first) was made over these bytes with the private half of
// the key (x, then y, likewise) on the curve P-256 with SHA-256. Fails when the key is no point of the curve.
bool IsSignedBy(std::string_view key, std::string_view bytes, std::string_view signature);

}  // namespace Vantrel::Crypto
