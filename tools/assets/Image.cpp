#include "Image.h"

#include <array>
#include <string_view>

namespace Assets {

namespace {

// Writes one deflate block with the fixed code. The only repetitions that it looks for are of the pixel before.
class Compressor {
public:
    explicit Compressor(size_t distance) : distance_(distance) {
        WriteBits(0b011, 3);  // the last block, fixed code
    }
    void Add(std::string_view bytes) {
        for (size_t i = 0; i < bytes.size();) {
            size_t length = 0;
            while (i >= distance_ && length < 258 && i + length < bytes.size() &&
                bytes[i + length] == bytes[i + length - distance_]) ++length;
            if (length < 4) {
                WriteLiteral(static_cast<uint8_t>(bytes[i++]));
            } else {
                WriteRepeat(static_cast<int>(length));
                i += length;
            }
        }
    }
    std::string Finish() {
        WriteSymbol(256);
        WriteBits(0, 7);
        return std::move(out_);
    }

private:
    void WriteBits(uint32_t value, int count) {
        held_ |= value << heldCount_;
        for (heldCount_ += count; heldCount_ >= 8; heldCount_ -= 8, held_ >>= 8) out_ += static_cast<char>(held_);
    }
    // Codes are written from their highest bit on.
    void WriteReversed(uint32_t value, int count) {
        for (int bit = count - 1; bit >= 0; --bit) WriteBits(value >> bit & 1, 1);
    }
    void WriteSymbol(int symbol) {
        if (symbol < 144) WriteReversed(0x30 + symbol, 8);
        else if (symbol < 256) WriteReversed(0x190 + symbol - 144, 9);
        else if (symbol < 280) WriteReversed(symbol - 256, 7);
        else WriteReversed(0xC0 + symbol - 280, 8);
    }
    void WriteLiteral(uint8_t byte) { WriteSymbol(byte); }
    void WriteRepeat(int length) {
        // Lengths come in groups of four, each with one more extra bit than the one before.
        if (length == 258) {
            WriteSymbol(285);
        } else {
            int extra = 0;
            while (length - 3 >= 8 << extra) ++extra;
            int base = extra == 0 ? 3 : 3 + (4 << extra);
            WriteSymbol(extra == 0 ? 254 + length : 261 + extra * 4 + ((length - base) >> extra));
            WriteBits((length - base) & ((1 << extra) - 1), extra);
        }
        WriteReversed(static_cast<uint32_t>(distance_ - 1), 5);  // distances 1 to 4 need no extra bits
    }

    size_t distance_;
    std::string out_;
    uint32_t held_ = 0;
    int heldCount_ = 0;
};

std::string BigEndian(uint32_t value) {
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(value >> shift);
    return bytes;
}

uint32_t Adler(std::string_view bytes) {
    uint32_t a = 1, b = 0;
    for (char byte : bytes) b = (b + (a = (a + static_cast<uint8_t>(byte)) % 65521)) % 65521;
    return b << 16 | a;
}

std::string Chunk(const std::string& content) {
    static constexpr auto Table = [] {
        std::array<uint32_t, 256> table{};
        for (uint32_t i = 0; i < 256; ++i) {
            table[i] = i;
            for (int bit = 0; bit < 8; ++bit) table[i] = table[i] >> 1 ^ (table[i] & 1 ? 0xEDB88320 : 0);
        }
        return table;
    }();
    uint32_t sum = ~0u;
    for (char byte : content) sum = Table[(sum ^ static_cast<uint8_t>(byte)) & 255] ^ sum >> 8;
    return BigEndian(static_cast<uint32_t>(content.size() - 4)) + content + BigEndian(~sum);
}

}  // namespace

std::string EncodePng(const Image& image) {
    // Each row holds the differences between neighbours: even colour and slow gradients become repetitions.
    std::string rows;
    size_t step = static_cast<size_t>(image.channels), rowSize = step * image.width;
    for (size_t row = 0; row < image.pixels.size(); row += rowSize) {
        rows += '\1';
        for (size_t i = 0; i < rowSize; ++i) {
            rows += static_cast<char>(image.pixels[row + i] - (i < step ? 0 : image.pixels[row + i - step]));
        }
    }
    Compressor compressor(step);
    compressor.Add(rows);
    static constexpr char ColorTypes[] = {0, 0, 0, 2, 6};
    std::string header = "IHDR" + BigEndian(image.width) + BigEndian(image.height) + '\10' + ColorTypes[image.channels];
    return "\x89PNG\r\n\x1a\n" + Chunk(header + std::string(3, '\0')) +
        Chunk("IDAT\x78\x01" + compressor.Finish() + BigEndian(Adler(rows))) + Chunk("IEND");
}

}  // namespace Assets
