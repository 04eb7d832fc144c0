// A hash of everything that a picture is made of: while it stays the same, so does the picture.
#pragma once
#include <array>
#include <cstring>
#include <span>
#include <string_view>

namespace Vantrel::Draw {

class Fingerprint {
public:
    // Hashes in four independent lanes, since each step in a lane must wait for the one before. Levels have megabytes of
    // vertices in each frame.
    void Add(std::span<const std::byte> bytes) {
        std::array<uint64_t, 4> lanes{value_, value_, value_, value_}, next;
        for (; bytes.size() >= sizeof(next); bytes = bytes.subspan(sizeof(next))) {
            std::memcpy(&next, bytes.data(), sizeof(next));
            for (size_t i = 0; i < lanes.size(); ++i) lanes[i] = Mix(lanes[i], next[i]);
        }
        std::string_view rest(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        value_ = Mix(value_, std::hash<std::string_view>()(rest));
        for (uint64_t lane : lanes) value_ = Mix(value_, lane);
    }
    // For types without padding between their members: all bytes are hashed.
    template <class T> requires std::is_trivially_copyable_v<T> void Add(const T& value) {
        Add(std::as_bytes(std::span(&value, 1)));
    }
    // Marks a change that the hash does not show, such as new pixels in the same texture.
    void MarkChanged() { isMarkedChanged_ = true; }

    uint64_t Value() const { return value_; }
    bool IsSameAs(const Fingerprint& last) const { return value_ == last.value_ && !isMarkedChanged_; }

private:
    // Combines both halves of the product. In the lower half, the sign of a number affects only the highest bit, so that two
    // changed signs could cancel each other out.
    static uint64_t Mix(uint64_t value, uint64_t next) {
        auto product = static_cast<unsigned __int128>(value ^ next) * 0x9E37'79B9'7F4A'7C15;
        return static_cast<uint64_t>(product) ^ static_cast<uint64_t>(product >> 64);
    }

    uint64_t value_ = 1;
    bool isMarkedChanged_ = false;
};

class Texture;
void AddTexture(Fingerprint& print, const Texture* texture);

}  // namespace Vantrel::Draw
