// Keeps the pictures of glyphs together in a few textures, so that a screen of texts is drawn in one go. When all are full,
// the one that has not been used for the longest time is emptied.
#pragma once
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/Geometry.h"
#include "draw/Texture.h"

namespace Vantrel::Text {

class GlyphAtlas {
public:
    static GlyphAtlas& Get();

    struct Picture {
        const Draw::Texture* texture = nullptr;  // null when there is nothing to see
        Rect pixels;                             // from the pen's pixel, on its baseline
        Rect uv;
    };
    // See DrawGlyph for the arguments. The texture lasts until the frame has been drawn.
    const Picture& Find(int font, uint32_t index, float size, int fourths);

    int CountPages() const { return static_cast<int>(pages_.size()); }
    void Clear();

private:
    struct Shelf {
        int bottom, height, end;
    };
    struct Page {
        Handle<Draw::Texture> texture;
        std::vector<Shelf> shelves;
        int lastFrame = 0;

        bool TryPlace(int width, int height, Vector2& corner);
    };
    struct Key {
        int font;
        uint32_t index;
        float size;
        int fourths;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        size_t operator()(const Key& key) const;
    };
    struct Entry {
        Picture picture;
        int page = 0;
    };

    Entry Draw(const Key& key);
    // Returns the page's index.
    int MakeRoom(Draw::PixelFormat format, int width, int height, Vector2& corner);

    std::vector<Page> pages_;
    std::unordered_map<Key, Entry, Hash> entries_;
};

}  // namespace Vantrel::Text
