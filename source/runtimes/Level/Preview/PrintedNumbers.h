// The numbers that scripts have printed on the canvas. Only visible ones get an object, at most MostShown at once, and the
// objects are reused.
#pragma once
#include "Level/Preview/LevelPreviewRuntime.h"
#include "UI/NativeWidget.h"

namespace Vantrel::Runtimes::Level::Preview {

// Covers the whole canvas.
class PrintedNumbers : public UI::NativeWidget {
public:
    static constexpr size_t MostShown = 50;

    explicit PrintedNumbers(LevelPreviewRuntime& preview);
    void Update();

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create("PrintedNumbers"); }
    void Unbind() override;

private:
    void Show(Scene::Object& object, const Commands::PrintCommand& print) const;
    UI::WidgetTransform Place(const Commands::PrintCommand& print) const;

    LevelPreviewRuntime& preview_;
    SegmentIndex index_;
    std::optional<PreviewCanvas::Segments> visible_;
    std::map<uint32_t, Handle<Scene::Object>> shown_;
    std::vector<Handle<Scene::Object>> unused_;
};

}  // namespace Vantrel::Runtimes::Level::Preview
