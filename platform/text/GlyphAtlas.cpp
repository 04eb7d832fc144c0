#include "text/GlyphAtlas.h"

#include "base/Frame.h"
#include "text/GlyphPictures.h"

namespace Vantrel::Text {

constexpr size_t MostPages = 6;
// About four megabytes each. Every graphics context supports textures of this size.
static int SideOf(Draw::PixelFormat format) { return format == Draw::PixelFormat::Coverage ? 2048 : 1024; }

GlyphAtlas& GlyphAtlas::Get() {
    static GlyphAtlas& atlas = *new GlyphAtlas;
    return atlas;
}

size_t GlyphAtlas::Hash::operator()(const Key& key) const {
    uint64_t hash = key.index * 4ull + key.fourths;
    hash = (hash << 20 ^ key.font) * 0x9e3779b97f4a7c15 ^ std::bit_cast<uint32_t>(key.size);
    return hash * 0x9e3779b97f4a7c15 >> 16;
}

const GlyphAtlas::Picture& GlyphAtlas::Find(int font, uint32_t index, float size, int fourths) {
    Key key{font, index, size, fourths};
    auto place = entries_.find(key);
    if (place == entries_.end()) place = entries_.emplace(key, Draw(key)).first;
    const Entry& entry = place->second;
    if (entry.picture.texture) pages_[entry.page].lastFrame = Frame::Number();
    return entry.picture;
}

GlyphAtlas::Entry GlyphAtlas::Draw(const Key& key) {
    GlyphPicture drawn = DrawGlyph(key.font, key.index, key.size, key.fourths);
    Draw::PixelFormat format = drawn.isColored ? Draw::PixelFormat::Rgba : Draw::PixelFormat::Coverage;
    int side = SideOf(format);
    if (drawn.pixels.empty() || drawn.width > side || drawn.height > side) return {};

    Vector2 corner;
    int page = MakeRoom(format, drawn.width, drawn.height, corner);
    Draw::Texture& texture = *pages_[page].texture;
    int x = static_cast<int>(corner.x), y = static_cast<int>(corner.y), rowSize = drawn.width * texture.BytesPerPixel();
    for (int row = 0; row < drawn.height; ++row) {
        size_t to = (static_cast<size_t>(y + drawn.height - 1 - row) * side + x) * texture.BytesPerPixel();
        std::copy_n(&drawn.pixels[static_cast<size_t>(row) * rowSize], rowSize, &texture.Pixels()[to]);
    }
    texture.Apply(x, y, drawn.width, drawn.height);

    float width = drawn.width, height = drawn.height, texel = 1.0f / side;
    return {{&texture, {drawn.left * 1.0f, drawn.top - height, width, height},
        {corner.x * texel, corner.y * texel, width * texel, height * texel}}, page};
}

int GlyphAtlas::MakeRoom(Draw::PixelFormat format, int width, int height, Vector2& corner) {
    for (size_t i = 0; i < pages_.size(); ++i) {
        if (pages_[i].texture->GetFormat() == format && pages_[i].TryPlace(width, height, corner))
            return static_cast<int>(i);
    }
    int side = SideOf(format);
    auto oldest = std::ranges::min_element(pages_, {}, &Page::lastFrame);
    // Pages that this frame draws from must stay, however many there are.
    if (pages_.size() < MostPages || oldest->lastFrame == Frame::Number()) {
        oldest = pages_.emplace(pages_.end());
    } else {
        std::erase_if(entries_, [&](auto& entry) { return entry.second.picture.texture == oldest->texture.Get(); });
        *oldest = {};
    }
    oldest->texture = New<Draw::Texture>(side, side, format);
    oldest->TryPlace(width, height, corner);
    return static_cast<int>(oldest - pages_.begin());
}

bool GlyphAtlas::Page::TryPlace(int width, int height, Vector2& corner) {
    int side = texture->Width(), top = 0;
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves) {
        top = shelf.bottom + shelf.height;
        bool isBetter = shelf.height >= height && (!best || shelf.height < best->height);
        if (isBetter && side - shelf.end >= width) best = &shelf;
    }
    // Start a new shelf rather than waste much of a higher one.
    constexpr int Step = 4;
    int newHeight = (height + Step - 1) / Step * Step;
    if ((!best || best->height > newHeight + height / 4) && top + newHeight <= side) {
        best = &shelves.emplace_back(top, newHeight, 0);
    }
    if (!best) return false;
    corner = {best->end * 1.0f, best->bottom * 1.0f};
    best->end += width;
    return true;
}

void GlyphAtlas::Clear() {
    entries_.clear();
    pages_.clear();
}

}  // namespace Vantrel::Text
