#include "draw/Picture.h"

#include <SDL_image.h>

#include <algorithm>
#include <memory>
#include <mutex>

#include "base/Error.h"

namespace Vantrel::Draw {

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

unsigned Number(std::string_view file, size_t at, int size) {
    unsigned number = 0;
    for (int i = 0; i < size && at < file.size(); ++i) number = number << 8 | static_cast<unsigned char>(file[at++]);
    return number;
}

struct Size {
    unsigned width, height;
};

// The size that a file states; none for a file of another kind.
Size ReadSize(std::string_view file) {
    if (file.starts_with("\x89PNG")) return {Number(file, 16, 4), Number(file, 20, 4)};
    if (!file.starts_with("\xff\xd8")) return {};
    for (size_t at = 2; at + 9 < file.size();) {
        unsigned mark = Number(file, at, 2);
        if (mark == 0xffff) {  // marks may have any number of these before them
            ++at;
            continue;
        }
        bool isFrame = mark >= 0xffc0 && mark <= 0xffcf && mark != 0xffc4 && mark != 0xffc8 && mark != 0xffcc;
        if (isFrame) return {Number(file, at + 7, 2), Number(file, at + 5, 2)};
        if (mark < 0xff00) break;
        at += 2 + Number(file, at + 2, 2);
    }
    return {};
}

// At a file's early end the library does not stop: it reads the same bytes again, for ever. So each chunk of a PNG file
// (its length, name, content and checksum) must lie within the file, up to the last.
bool IsCutOff(std::string_view file) {
    if (!file.starts_with("\x89PNG")) return false;
    for (size_t at = 8; at + 12 <= file.size(); at += 12 + size_t{Number(file, at, 4)}) {
        if (file.substr(at + 4, 4) == "IEND") return false;
    }
    return true;
}

void FlipInto(const SDL_Surface& surface, std::vector<uint8_t>& pixels) {
    size_t row = static_cast<size_t>(surface.w) * 4;
    pixels.resize(row * static_cast<size_t>(surface.h));
    for (int y = 0; y < surface.h; ++y) {
        const auto* from = static_cast<const uint8_t*>(surface.pixels) + static_cast<ptrdiff_t>(y) * surface.pitch;
        std::copy_n(from, row, pixels.data() + row * static_cast<size_t>(surface.h - 1 - y));
    }
}

}  // namespace

Picture DecodePicture(std::string_view file) {
    static std::once_flag prepared;
    std::call_once(prepared, [] { IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG); });

    auto [width, height] = ReadSize(file);
    if (width == 0 || height == 0) throw Error("Not a PNG or JPEG picture");
    if (width > MostPixelsPerSide || height > MostPixelsPerSide) {
        throw Error("The picture is too large: " + std::to_string(width) + " x " + std::to_string(height));
    }
    if (IsCutOff(file)) throw Error("The picture is cut off");
    // Named, since the library would otherwise look for further kinds in what claims to be one of these.
    auto* load = file.starts_with("\x89PNG") ? IMG_LoadPNG_RW : IMG_LoadJPG_RW;
    std::unique_ptr<SDL_RWops, decltype(&SDL_RWclose)> stream(
        SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), SDL_RWclose);
    Surface read(load(stream.get()), SDL_FreeSurface);
    if (!read) throw Error(std::string("Cannot decode the picture: ") + IMG_GetError());
    Surface rgba(SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
    if (!rgba) throw Error(std::string("Cannot decode the picture: ") + SDL_GetError());
    Picture picture{rgba->w, rgba->h, {}};
    FlipInto(*rgba, picture.pixels);
    return picture;
}

std::string EncodePng(const Picture& picture) {
    Surface surface(
        SDL_CreateRGBSurfaceWithFormat(0, picture.width, picture.height, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface);
    if (!surface) throw Error(std::string("Cannot encode the picture: ") + SDL_GetError());
    size_t row = static_cast<size_t>(picture.width) * 4;
    for (int y = 0; y < picture.height; ++y) {
        std::copy_n(picture.pixels.data() + row * static_cast<size_t>(picture.height - 1 - y), row,
            static_cast<uint8_t*>(surface->pixels) + static_cast<ptrdiff_t>(y) * surface->pitch);
    }
    constexpr size_t RoomForRest = 65536;  // beside pixels that cannot be packed
    std::string file(row * static_cast<size_t>(picture.height) + RoomForRest, '\0');
    SDL_RWops* stream = SDL_RWFromMem(file.data(), static_cast<int>(file.size()));
    bool written = stream && IMG_SavePNG_RW(surface.get(), stream, 0) == 0;
    if (written) file.resize(static_cast<size_t>(SDL_RWtell(stream)));
    if (stream) SDL_RWclose(stream);
    if (!written) throw Error(std::string("Cannot encode the picture: ") + IMG_GetError());
    return file;
}

Handle<Texture> MakeTexture(const Picture& picture, Filter filter) {
    auto texture = New<Texture>(picture.width, picture.height, PixelFormat::Rgba, filter);
    std::ranges::copy(picture.pixels, texture->Pixels().begin());
    texture->Apply();
    return texture;
}

}  // namespace Vantrel::Draw
