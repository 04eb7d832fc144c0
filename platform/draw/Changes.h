// Where the interface looks different from before: most of a menu rests while little lights play on it, and only what moves
// is drawn anew. Without a graphics card that is most of the work.
#pragma once
#include "scene/Painter.h"

namespace Vantrel::Draw {

struct Changes {
    bool areEverywhere = false;  // or nearly so: there are no places then
    std::vector<Rect> places;    // in whole pixels of the screen; some may overlap
};
bool AreSame(const Scene::Painter& before, const Scene::Painter& now);
Changes FindChanges(const Scene::Painter& before, const Scene::Painter& now);

// Adds the quads that reach into a place to the vertices, and gives their batches.
std::vector<Scene::Batch> FindQuads(const Scene::Painter& painter, const Rect& place, std::vector<Scene::Vertex>& vertices);

}  // namespace Vantrel::Draw
