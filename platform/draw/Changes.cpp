#include "draw/Changes.h"

#include <cstring>

#include "loop/Display.h"

namespace Vantrel::Draw {

namespace {

struct DrawnQuad {
    const Texture* texture;  // null for a plain quad
    const Scene::Vertex* corners;

    bool operator==(const DrawnQuad& other) const {
        return texture == other.texture && std::memcmp(corners, other.corners, sizeof(Scene::Quad)) == 0;
    }
    Rect Bounds() const {
        auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
        auto [bottom, top] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
        return Rect::FromCorners({left, bottom}, {right, top});
    }
};

void ForEachQuad(const Scene::Painter& painter, auto&& use) {
    for (const Scene::Batch& batch : painter.Batches()) {
        for (int first = batch.firstVertex; first < batch.firstVertex + batch.vertexCount; first += 4) {
            const Scene::Vertex* corners = &painter.Vertices()[static_cast<size_t>(first)];
            use(DrawnQuad{corners->q == 0 ? nullptr : batch.texture, corners});
        }
    }
}

std::vector<DrawnQuad> QuadsOf(const Scene::Painter& painter) {
    std::vector<DrawnQuad> quads;
    quads.reserve(painter.Vertices().size() / 4);
    ForEachQuad(painter, [&](const DrawnQuad& quad) { quads.push_back(quad); });
    return quads;
}

float AreaOf(const Rect& rect) { return rect.width * rect.height; }

Rect RectAround(const Rect& a, const Rect& b) {
    return Rect::FromCorners({std::min(a.x, b.x), std::min(a.y, b.y)},
        {std::max(a.Max().x, b.Max().x), std::max(a.Max().y, b.Max().y)});
}

class Places {
public:
    void Add(const DrawnQuad& quad) {
        Rect bounds = quad.Bounds();
        float right = std::min(std::ceil(bounds.Max().x), Display::Width());
        float top = std::min(std::ceil(bounds.Max().y), Display::Height());
        Rect place = Rect::FromCorners(
            {std::max(std::floor(bounds.x), 0.0f), std::max(std::floor(bounds.y), 0.0f)}, {right, top});
        if (!(place.width > 0 && place.height > 0)) return;
        // Merge places that lie close together.
        for (Rect& other : found_) {
            Rect both = RectAround(place, other);
            if (AreaOf(both) > 1.2f * (AreaOf(place) + AreaOf(other))) continue;
            other = both;
            return;
        }
        found_.push_back(place);
    }
    // Drawing more of them would cost as much as drawing the whole picture.
    bool AreTooMany() const {
        float area = 0;
        for (const Rect& place : found_) area += AreaOf(place);
        return found_.size() > 60 || area > Display::Width() * Display::Height() * 0.7f;
    }
    std::vector<Rect> TakeAll() { return std::move(found_); }

private:
    std::vector<Rect> found_;
};

}  // namespace

bool AreSame(const Scene::Painter& a, const Scene::Painter& b) {
    auto isSame = [](const Scene::Batch& one, const Scene::Batch& other) {
        return one.texture == other.texture && one.vertexCount == other.vertexCount;
    };
    return std::ranges::equal(a.Batches(), b.Batches(), isSame) &&
        std::ranges::equal(std::as_bytes(a.Vertices()), std::as_bytes(b.Vertices()));
}

// Walks along both lists of quads. Where they differ, quads were added or removed, or one has changed: the places of these
// quads must be redrawn. All other quads match, and are in the same order in both lists.
Changes FindChanges(const Scene::Painter& before, const Scene::Painter& now) {
    if (AreSame(before, now)) return {};
    constexpr size_t MostAhead = 40;
    std::vector<DrawnQuad> old = QuadsOf(before), next = QuadsOf(now);
    Places places;
    for (size_t i = 0, k = 0; i < old.size() || k < next.size();) {
        if (i < old.size() && k < next.size() && old[i] == next[k]) {
            ++i, ++k;
            continue;
        }
        size_t removed = i < old.size(), added = k < next.size();
        for (size_t ahead = 1; removed && added && ahead < MostAhead; ++ahead) {
            if (i + ahead < old.size() && old[i + ahead] == next[k]) removed = ahead, added = 0;
            else if (k + ahead < next.size() && old[i] == next[k + ahead]) removed = 0, added = ahead;
        }
        while (removed-- > 0) places.Add(old[i++]);
        while (added-- > 0) places.Add(next[k++]);
        if (places.AreTooMany()) return {true, {}};
    }
    return {false, places.TakeAll()};
}

std::vector<Scene::Batch> FindQuads(const Scene::Painter& painter, const Rect& place, std::vector<Scene::Vertex>& vertices) {
    std::vector<Scene::Batch> batches;
    ForEachQuad(painter, [&](const DrawnQuad& quad) {
        Rect bounds = quad.Bounds();
        Vector2 end = place.Max();
        if (bounds.x >= end.x || bounds.Max().x <= place.x || bounds.y >= end.y || bounds.Max().y <= place.y) return;
        bool fitsLastBatch =
            !batches.empty() && (!quad.texture || !batches.back().texture || batches.back().texture == quad.texture);
        if (!fitsLastBatch) batches.push_back({nullptr, static_cast<int>(vertices.size()), 0});
        if (quad.texture) batches.back().texture = quad.texture;
        batches.back().vertexCount += 4;
        vertices.insert(vertices.end(), quad.corners, quad.corners + 4);
    });
    return batches;
}

}  // namespace Vantrel::Draw
