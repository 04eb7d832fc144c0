#include "files/Gzip.h"

#include <zlib.h>

#include "base/Limits.h"

namespace Vantrel::Files {

namespace {

constexpr int GzipWindow = 15 + 16;  // the largest window, in a gzip stream
constexpr size_t MostAtOnce = size_t(1) << 30;

// zlib counts in 32 bits, so long inputs are handed to it in pieces.
void Feed(z_stream& z, std::string_view& rest) {
    if (z.avail_in > 0 || rest.empty()) return;
    size_t piece = std::min(rest.size(), MostAtOnce);
    z.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(rest.data()));
    z.avail_in = static_cast<uInt>(piece);
    rest.remove_prefix(piece);
}

}  // namespace

std::string Gzip(std::string_view bytes) {
    z_stream z{};
    if (deflateInit2(&z, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GzipWindow, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
        throw Error("Cannot compress");
    }
    std::unique_ptr<z_stream, int (*)(z_stream*)> end(&z, deflateEnd);
    std::string stream;
    char piece[65536];
    int state = Z_OK;
    while (state != Z_STREAM_END) {
        Feed(z, bytes);
        z.next_out = reinterpret_cast<Bytef*>(piece);
        z.avail_out = sizeof piece;
        state = deflate(&z, bytes.empty() ? Z_FINISH : Z_NO_FLUSH);
        stream.append(piece, sizeof piece - z.avail_out);
    }
    return stream;
}

std::string Gunzip(std::string_view stream, size_t limit) {
    if (!stream.starts_with("\x1f\x8b")) throw Error("Not a gzip stream");
    z_stream z{};
    if (inflateInit2(&z, GzipWindow) != Z_OK) throw Error("Cannot decompress");
    std::unique_ptr<z_stream, int (*)(z_stream*)> end(&z, inflateEnd);
    std::string bytes;
    char piece[65536];
    while (true) {
        Feed(z, stream);
        z.next_out = reinterpret_cast<Bytef*>(piece);
        z.avail_out = sizeof piece;
        int state = inflate(&z, Z_NO_FLUSH);
        if (state != Z_OK && state != Z_STREAM_END) throw Error("The gzip stream is damaged or cut off");
        bytes.append(piece, sizeof piece - z.avail_out);
        Limit{static_cast<int64_t>(limit), "bytes in a document"}.Check(std::ssize(bytes));
        if (state != Z_STREAM_END) continue;
        // A stream may have several members, one after the other; anything else behind a member is ignored.
        Feed(z, stream);
        if (z.avail_in < 2 || z.next_in[0] != 0x1f || z.next_in[1] != 0x8b) return bytes;
        inflateReset(&z);
    }
}

}  // namespace Vantrel::Files
