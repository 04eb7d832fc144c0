// Finds the places where the interface has changed since the last frame, so that only these are redrawn: most of a menu
// stands still while small lights move on it. Without a graphics card, drawing is most of the program's work.
#pragma once
#include "scene/Painter.h"

namespace Vantrel::Draw {

struct Changes {
    bool areEverywhere = false;  // or nearly everywhere; `places` is empty then
    std::vector<Rect> places;    // in whole pixels of the screen; some may overlap
};
bool AreSame(const Scene::Painter& before, const Scene::Painter& now);
Changes FindChanges(const Scene::Painter& before, const Scene::Painter& now);

// Appends the quads that overlap the place to the vertices, and returns their batches.
std::vector<Scene::Batch> FindQuads(const Scene::Painter& painter, const Rect& place, std::vector<Scene::Vertex>& vertices);

}  // namespace Vantrel::Draw
