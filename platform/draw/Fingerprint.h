// One number for all that a picture is made of: while it stays the same, so does the picture.
#pragma once
#include <span>
#include <string_view>

namespace Vantrel::Draw {

class Fingerprint {
public:
    void Add(std::span<const std::byte> bytes) {
        std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        value_ = (value_ ^ std::hash<std::string_view>()(text)) * 0x9E37'79B9'7F4A'7C15;
        value_ ^= value_ >> 32;
    }
    // Values without gaps between their members.
    template <class T> requires std::is_trivially_copyable_v<T> void Add(const T& value) {
        Add(std::as_bytes(std::span(&value, 1)));
    }
    // Something has changed under its old name, such as the pixels of a texture.
    void AddNews() { hasNews_ = true; }

    uint64_t Value() const { return value_; }
    bool IsSameAs(const Fingerprint& last) const { return value_ == last.value_ && !hasNews_; }

private:
    uint64_t value_ = 0;
    bool hasNews_ = false;
};

class Texture;
void AddTexture(Fingerprint& print, const Texture* texture);

}  // namespace Vantrel::Draw
