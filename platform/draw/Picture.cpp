#include "draw/Picture.h"

#include <SDL_image.h>

#include <algorithm>
#include <memory>
#include <mutex>

#include "base/Error.h"
#include "base/Limits.h"
#include "base/Workers.h"
#include "files/Files.h"
#include "process/Process.h"

namespace Vantrel::Draw {

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

unsigned ReadNumber(std::string_view file, size_t at, int size) {
    unsigned number = 0;
    for (int i = 0; i < size && at < file.size(); ++i) number = number << 8 | static_cast<unsigned char>(file[at++]);
    return number;
}

// What a file states about its picture. The size is 0 if the file is neither PNG nor JPEG.
struct Facts {
    unsigned width = 0, height = 0;
    int scans = 0;
};

// Like the library, this skips everything between two segments, including the compressed pixels.
Facts ReadJpegFacts(std::string_view file) {
    Facts facts;
    for (size_t at = 2; (at = file.find('\xff', at)) != file.npos;) {
        at = std::min(file.find_first_not_of('\xff', at), file.size());  // any number of these may precede a marker
        unsigned marker = ReadNumber(file, at++, 1);
        if (marker == 0xd9) break;                                          // the end
        if (marker < 0xc0 || (marker >= 0xd0 && marker <= 0xd8)) continue;  // a marker without a segment
        bool isFrame = marker <= 0xcf && marker != 0xc4 && marker != 0xcc;
        // Browsers read three kinds of frame. The library also reads arithmetic coding, where even an empty scan takes long.
        if (isFrame && marker > 0xc2) return {};
        if (isFrame && facts.width == 0) facts = {ReadNumber(file, at + 5, 2), ReadNumber(file, at + 3, 2), facts.scans};
        if (marker == 0xda) ++facts.scans;
        at += ReadNumber(file, at, 2);
    }
    return facts;
}

Facts ReadFacts(std::string_view file) {
    constexpr std::string_view PngStart("\x89PNG\r\n\x1a\n\0\0\0\rIHDR", 16);  // the size follows
    if (file.starts_with(PngStart)) return {ReadNumber(file, 16, 4), ReadNumber(file, 20, 4)};
    return file.starts_with("\xff\xd8") ? ReadJpegFacts(file) : Facts();
}

// Leaves out of a PNG file what the picture does not need: the library would unpack all texts, and 8 kB can become 8 MB. If
// a file ends too early, the library does not stop but reads the same bytes again forever. So each chunk (its length, name,
// content and checksum) must lie within the file, up to the last.
std::string KeepPicture(std::string_view file) {
    std::string kept(file.substr(0, 8));
    for (size_t at = 8, size; at + 12 <= file.size(); at += size) {
        size = 12 + size_t{ReadNumber(file, at, 4)};
        auto chunk = file.substr(at, size), name = chunk.substr(4, 4);
        if (chunk.size() < size) break;
        // Chunks that no reader may skip have a capital first. Transparency is not among them.
        bool isNeeded = (name[0] >= 'A' && name[0] <= 'Z') || name == "tRNS";
        if (isNeeded) kept += chunk;
        if (name == "IEND") return kept;
    }
    throw Error("The picture is cut off");
}

void FlipInto(const SDL_Surface& surface, std::vector<uint8_t>& pixels) {
    size_t rowSize = static_cast<size_t>(surface.w) * 4;
    for (int y = 0; y < surface.h; ++y) {
        const auto* from = static_cast<const uint8_t*>(surface.pixels) + static_cast<ptrdiff_t>(y) * surface.pitch;
        std::copy_n(from, rowSize, pixels.data() + rowSize * static_cast<size_t>(surface.h - 1 - y));
    }
}

// Each new pixel is the mean of a square of `side` by `side` old ones. Transparent pixels add no colour.
void ShrinkInto(const SDL_Surface& surface, int side, Picture& picture) {
    uint8_t* into = picture.pixels.data();
    for (int y = picture.height - 1; y >= 0; --y) {
        for (int x = 0; x < picture.width; ++x, into += 4) {
            unsigned sum[3] = {}, alpha = 0;
            for (int i = 0; i < side * side; ++i) {
                int row = std::min(y * side + i / side, surface.h - 1), column = std::min(x * side + i % side, surface.w - 1);
                const uint8_t* from = static_cast<const uint8_t*>(surface.pixels) + ptrdiff_t{row} * surface.pitch + column * 4;
                for (int c = 0; c < 3; ++c) sum[c] += unsigned{from[c]} * from[3];
                alpha += from[3];
            }
            for (int c = 0; c < 3; ++c) into[c] = static_cast<uint8_t>(sum[c] / std::max(alpha, 1u));
            into[3] = static_cast<uint8_t>(alpha / static_cast<unsigned>(side * side));
        }
    }
}

// Returns the side of the squares of pixels that must become one pixel each, so that the picture is no larger than a screen
// and leaves memory for others.
int ChooseSquareSide(const SDL_Surface& surface) {
    constexpr int64_t MostTextureBytes = int64_t(512) << 20, AlwaysAllowedBytes = 1 << 20;
    constexpr int LongestSide = 4096;
    int64_t mostBytes = std::max((MostTextureBytes - Texture::HeldBytes()) / 2, AlwaysAllowedBytes);
    int side = 1;
    auto isTooLarge = [&] {
        int width = surface.w / side, height = surface.h / side;
        return std::max(width, height) > LongestSide || int64_t{width} * height * 4 > mostBytes;
    };
    while (isTooLarge()) ++side;
    return side;
}

constexpr int64_t LargePixels = 2048 * 2048;
constexpr int64_t LeastScanCost = 1 << 16;  // in pixels: what each scan costs even in a tiny picture

// Takes PNG and JPEG files.
Picture Decode(std::string_view file, bool isLarge, const CancellationToken& token) {
    // Until it has been shrunk, a large picture takes much memory, so only one is decoded at a time. It may be cancelled
    // while it waits for its turn.
    static std::mutex large;
    std::unique_lock turn(large, std::defer_lock);
    if (isLarge) {
        Workers::Pause pause;
        turn.lock();
    }
    token.ThrowIfCancelled();
    bool isPng = file.starts_with("\x89PNG");
    std::string kept;
    if (isPng) file = kept = KeepPicture(file);
    std::unique_ptr<SDL_RWops, decltype(&SDL_RWclose)> stream(
        SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), SDL_RWclose);
    // Each kind by its own loader: the general one would try other kinds on a file that only claims to be PNG or JPEG.
    Surface surface(isPng ? IMG_LoadPNG_RW(stream.get()) : IMG_LoadJPG_RW(stream.get()), SDL_FreeSurface);
    if (!surface) {
        std::string reason = IMG_GetError();
        SDL_TLSCleanup();  // the library would keep the error's text even after the worker thread has ended
        throw Error("Cannot decode the picture: " + reason);
    }
    // The library names two kinds of pixels wrongly: grey with alpha from some PNGs, and (inverted) CMYK from JPEGs.
    int pixelBytes = surface->format->BytesPerPixel;
    bool isGrey = pixelBytes == 2 && isPng, isCmyk = pixelBytes == 4 && !isPng;
    if (isGrey || isCmyk) {
        Surface plain(SDL_CreateRGBSurfaceWithFormat(0, surface->w, surface->h, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface);
        if (!plain) throw Error(std::string("Cannot decode the picture: ") + SDL_GetError());
        for (int y = 0; y < surface->h; ++y) {
            const auto* from = static_cast<const uint8_t*>(surface->pixels) + ptrdiff_t{y} * surface->pitch;
            auto* to = static_cast<uint8_t*>(plain->pixels) + ptrdiff_t{y} * plain->pitch;
            for (int x = 0; x < surface->w; ++x, to += 4, from += isGrey ? 2 : 4) {
                for (int c = 0; c < 3; ++c) to[c] = isGrey ? from[0] : static_cast<uint8_t>(from[c] * from[3] / 255);
                to[3] = isGrey ? from[1] : 255;
            }
        }
        surface = std::move(plain);
    }
    if (surface->format->format != SDL_PIXELFORMAT_RGBA32) {
        surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
        if (!surface) throw Error(std::string("Cannot decode the picture: ") + SDL_GetError());
    }
    int side = ChooseSquareSide(*surface);
    Picture picture{std::max(surface->w / side, 1), std::max(surface->h / side, 1), {}};
    picture.pixels.resize(static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height) * 4);
    if (side == 1) FlipInto(*surface, picture.pixels);
    else ShrinkInto(*surface, side, picture);
    return picture;
}

Picture DecodeWithin(const Limit& limit, std::string_view file, const CancellationToken& token) {
    static std::once_flag prepared;
    std::call_once(prepared, [] { IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG); });

    auto [width, height, scans] = ReadFacts(file);
    if (width == 0 || height == 0) throw Error("Not a PNG or JPEG picture");
    int64_t pixels = int64_t{width} * height;
    limit.Check(pixels);
    Limits::PictureWork.Check((pixels + LeastScanCost) * scans);
    return Decode(file, pixels > LargePixels, token);
}

}  // namespace

Picture DecodePicture(std::string_view file, const CancellationToken& token) { return DecodeWithin(Limits::PicturePixels, file, token); }

// The picture library ends the program at a damaged GIF, and takes a minute for a damaged BMP. So ffmpeg reads them.
static std::string ConvertToPng(const std::string& path) {
    // ffmpeg takes a name such as "what?.webp" for that of a series of pictures. This one has no such signs.
    Files::Descriptor file(path, O_RDONLY);
    std::string safeName = "file:/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(file.Number());
    Process converter({"ffmpeg", "-v", "quiet", "-nostdin", "-protocol_whitelist", "file", "-format_whitelist",
        "webp_pipe,gif,bmp_pipe,tiff_pipe", "-max_pixels", std::to_string(Limits::PhotoPixels.most), "-i", safeName,
        "-frames:v", "1", "-f", "image2pipe", "-codec:v", "png", "-pix_fmt", "rgba", "pipe:1"});
    std::string png;
    std::vector<char> part(1 << 16);
    while (size_t got = converter.Read(part.data(), part.size())) png.append(part.data(), got);
    if (png.empty()) throw Error("The picture is damaged or of an unknown kind");
    return png;
}

Picture ReadPhoto(const std::string& path) {
    std::string file = Files::Read(path);
    if (ReadFacts(file).width == 0) file = ConvertToPng(path);
    return DecodeWithin(Limits::PhotoPixels, file, {});
}

PictureSize ReadPictureSize(std::string_view file) {
    Facts facts = ReadFacts(file);
    return {static_cast<int>(facts.width), static_cast<int>(facts.height)};
}

std::string EncodePng(const Picture& picture) {
    Surface surface(
        SDL_CreateRGBSurfaceWithFormat(0, picture.width, picture.height, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface);
    if (!surface) throw Error(std::string("Cannot encode the picture: ") + SDL_GetError());
    size_t rowSize = static_cast<size_t>(picture.width) * 4;
    for (int y = 0; y < picture.height; ++y) {
        std::copy_n(picture.pixels.data() + rowSize * static_cast<size_t>(picture.height - 1 - y), rowSize,
            static_cast<uint8_t*>(surface->pixels) + static_cast<ptrdiff_t>(y) * surface->pitch);
    }
    constexpr size_t RoomForRest = 65536;  // for headers, if the pixels cannot be compressed
    std::string file(rowSize * static_cast<size_t>(picture.height) + RoomForRest, '\0');
    SDL_RWops* stream = SDL_RWFromMem(file.data(), static_cast<int>(file.size()));
    bool written = stream && IMG_SavePNG_RW(surface.get(), stream, 0) == 0;
    if (written) file.resize(static_cast<size_t>(SDL_RWtell(stream)));
    if (stream) SDL_RWclose(stream);
    if (!written) throw Error(std::string("Cannot encode the picture: ") + IMG_GetError());
    return file;
}

Handle<Texture> MakeTexture(Picture picture, Filter filter) {
    return New<Texture>(picture.width, picture.height, std::move(picture.pixels), filter);
}

}  // namespace Vantrel::Draw
