#include "draw/Stage.h"

#include "base/Try.h"
#include "draw/Changes.h"
#include "loop/Display.h"
#include "loop/Window.h"
#include "scene/Graphics.h"

namespace Vantrel::Draw {

namespace {

struct Submission {
    Handle<Mesh> mesh;
    Matrix4x4 place;
    Handle<Material> material;
};
[[clang::no_destroy]] std::vector<Submission> submissions;
[[clang::no_destroy]] std::map<int, Action> subscribers;
int lastSubscriber = 0;

[[clang::no_destroy]] Gpu::Surface frame, sampledWorld, world;

// Behind menus the camera's colour changes all the time, and each step would redraw the whole screen. So the shown colour
// follows only when it is two of the screen's 255 shades off, or when the camera's colour stands still.
Color shownColor;
void UpdateShownColor(Color wanted) {
    static Color last;
    auto isFar = [](float a, float b) { return std::abs(a - b) >= 2 / 255.0f; };
    bool isResting = std::exchange(last, wanted) == wanted;
    if (!isResting && !isFar(wanted.r, shownColor.r) && !isFar(wanted.g, shownColor.g) && !isFar(wanted.b, shownColor.b))
        return;
    // Round to whole shades: drivers round others differently when they clear the whole screen and when they clear a part.
    auto round = [](float part) { return std::round(part * 255) / 255; };
    shownColor = {round(wanted.r), round(wanted.g), round(wanted.b), round(wanted.a)};
}

void DrawMeshes(const Camera& camera) {
    for (const auto& [mesh, place, material] : submissions) {
        material->Use(place, camera.View());
        mesh->DrawTriangles(0, mesh->IndexCount());
    }
}

void DrawWorld(const Camera& camera) {
    // Without meshes there is nothing that samples could smooth.
    bool isPlain = submissions.empty() || (camera.renderScale == 1 && camera.samples <= 1);
    int width = std::max(1, static_cast<int>(Display::Width() * camera.renderScale));
    int height = std::max(1, static_cast<int>(Display::Height() * camera.renderScale));
    if (!isPlain) sampledWorld.Resize(width, height, camera.samples);
    (isPlain ? frame : sampledWorld).Use();
    Gpu::Clear(shownColor);
    DrawMeshes(camera);
    if (isPlain) return;
    if (camera.samples <= 1) return sampledWorld.CopyTo(frame);
    world.Resize(width, height);
    sampledWorld.CopyTo(world);
    world.CopyTo(frame);
}

[[clang::no_destroy]] Scene::Painter painter, lastPainter;

// Uploads the quads, and selects the material that draws them.
Mesh& Upload(std::span<const Scene::Vertex> vertices) {
    [[clang::no_destroy]] static Mesh mesh({{Attribute::Position, 2}, {Attribute::Uv0, 3}, {Attribute::Color, 4, true}});
    mesh.SetVertices(vertices);
    mesh.SetQuadCount(static_cast<int>(vertices.size() / 4));
    Material::Find("Canvas")->Use({}, {2 / Display::Width(), 2 / Display::Height(), -1, -1});
    return mesh;
}

void DrawBatches(Mesh& mesh, std::span<const Scene::Batch> batches) {
    for (const Scene::Batch& batch : batches) {
        Gpu::Bind(batch.texture, 0);
        mesh.DrawTriangles(batch.firstVertex / 4 * 6, batch.vertexCount / 4 * 6);
    }
}

// Redraws only these places of the interface, over the last picture.
void DrawPlaces(std::span<const Rect> places) {
    std::vector<Scene::Vertex> vertices;
    std::vector<std::vector<Scene::Batch>> batches;
    for (const Rect& place : places) batches.push_back(FindQuads(painter, place, vertices));
    Mesh& mesh = Upload(vertices);
    for (size_t i = 0; i < places.size(); ++i) {
        Gpu::ClipArea clip(places[i]);
        Gpu::Clear(shownColor);
        DrawBatches(mesh, batches[i]);
    }
}

// Whether the picture is drawn on the window itself.
bool DrawsOnWindow() {
    return Loop::OpenWindow()->IsOnDisplay() && Display::WindowSize() == Vector2{Display::Width(), Display::Height()};
}

// Whether parts of the last picture can be redrawn. This is impossible with meshes: they lie under the interface, and there
// is no picture of them alone.
bool CanRedrawParts() { return submissions.empty() && (!DrawsOnWindow() || Loop::OpenWindow()->KeepsPicture()); }

// Draws only these places, or the whole picture if there are none.
void DrawPicture(const Camera& camera, std::span<const Rect> places) {
    int width = static_cast<int>(Display::Width()), height = static_cast<int>(Display::Height());
    DrawsOnWindow() ? frame.BecomeWindow(width, height) : frame.Resize(width, height);
    if (!places.empty()) {
        frame.Use();
        DrawPlaces(places);
    }
    // The window may lose its picture at any moment, even just before the places were drawn.
    if (places.empty() || !CanRedrawParts()) {
        DrawWorld(camera);
        frame.Use();
        DrawBatches(Upload(painter.Vertices()), painter.Batches());
    }
    if (!Loop::OpenWindow()->IsOnDisplay() || DrawsOnWindow()) return;
    Vector2 windowSize = Display::WindowSize();
    Gpu::Surface window;
    window.BecomeWindow(static_cast<int>(windowSize.x), static_cast<int>(windowSize.y));
    window.Use();
    Gpu::Clear({});
    frame.CopyTo(window, Display::PlaceInWindow());
}

// Covers everything that the next picture is made of, except the interface's quads, which are compared one by one.
Fingerprint TakeFingerprint(const Camera& camera) {
    Fingerprint print;
    print.Add(std::array{Vector2{Display::Width(), Display::Height()}, Display::WindowSize(), camera.position});
    print.Add(std::array{camera.size, camera.renderScale, static_cast<float>(camera.samples)});
    print.Add(shownColor);
    for (const auto& [mesh, place, material] : submissions) {
        mesh->AddTo(print);
        print.Add(place);
        material->AddTo(print);
    }
    for (const Scene::Batch& batch : painter.Batches()) {
        if (batch.texture && batch.texture->NeedsUpload()) print.MarkChanged();
    }
    return print;
}

std::optional<Fingerprint> shownFingerprint;  // of the last picture, without the interface's quads

Changes Compare(const std::optional<Fingerprint>& last, const Fingerprint& now) {
    if (!last || !now.IsSameAs(*last)) return {true, {}};
    return CanRedrawParts() ? FindChanges(lastPainter, painter) : Changes{!AreSame(lastPainter, painter), {}};
}

void CallSubscribers() {
    for (int last = 0;;) {  // a subscriber may end itself or others
        auto next = subscribers.upper_bound(last);
        if (next == subscribers.end()) break;
        last = next->first;
        Action action = next->second;
        Try(action);
    }
}

}  // namespace

Vector4 Camera::View() const {
    float width = Display::Width() / Display::Height() * size;
    return {1 / width, 1 / size, -position.x / width, -position.y / size};
}

int BeforeEachFrame(Action beginRendering) {
    int number = ++lastSubscriber;
    subscribers[number] = std::move(beginRendering);
    int entry = Lifetime::Current()->Enter([number] { subscribers.erase(number); });
    if (entry == 0) subscribers.erase(number);
    return entry;
}

void DrawMesh(Handle<Mesh> mesh, const Matrix4x4& place, Handle<Material> material) {
    int order = material->Order();
    auto behind = std::ranges::upper_bound(submissions, order, {}, [](const Submission& s) { return s.material->Order(); });
    submissions.insert(behind, {std::move(mesh), place, std::move(material)});
}

void SkipUnseenSmoothing(float width, Texture& picture) {
    if (static_cast<float>(picture.Width()) <= 2 * width) picture.SetFilter(Filter::Linear);
}

bool DrawFrame() {
    CallSubscribers();
    bool isNew = false;
    if (Gpu::IsOpen()) {
        Handle<Scene::Object> object = Scene::Object::Find("Camera"), canvas = Scene::Object::Find("Canvas");
        static const Camera Default;
        const Camera* found = object ? object->Get<Camera>() : nullptr;
        const Camera& camera = found ? *found : Default;
        auto last = std::exchange(shownFingerprint, std::nullopt);  // after an error, everything is redrawn
        std::swap(painter, lastPainter);
        canvas ? painter.Collect(*canvas) : void(painter = {});
        UpdateShownColor(camera.clearColor);
        Fingerprint print = TakeFingerprint(camera);
        Changes changes = Compare(last, print);
        isNew = changes.areEverywhere || !changes.places.empty();
        if (isNew) DrawPicture(camera, changes.places);
        shownFingerprint = print;
    }
    submissions.clear();
    return isNew;
}

void ForgetFrame() { shownFingerprint.reset(); }

Picture ReadFrame() {
    return {static_cast<int>(Display::Width()), static_cast<int>(Display::Height()), frame.Read()};
}

}  // namespace Vantrel::Draw
