// Draws the picture behind a run, on a quad that scripts may move, and a mask in the player's colour over it. During a run,
// the backgrounds of the menus are off.
#pragma once
#include "Core/BackgroundData.h"
#include "Core/EngineItem.h"
#include "Machine/Context.h"
#include "Running/Runtime.h"
#include "Systems/Quads.h"

namespace Vantrel::Runtimes {

// The blur and the mask that the player has chosen for a background.
struct ChosenBackground {
    ChosenBackground(const Core::BackgroundItem& background, const Core::BackgroundConfiguration& configuration);
    // Blurs the picture in place, as strongly as the play area's size asks, and equally in all directions: `size` is that at which
    // the picture is drawn.
    void Blur(Draw::Texture& picture, Vector2 size, Vector2 playArea) const;

    float blur;
    Color mask;
};

// The colour around the picture.
Color GetBackdropColor(const Core::BackgroundData& data);

class BackgroundSystem : public RunningSystem {
public:
    // The picture may be blurred in place.
    BackgroundSystem(const Runtime& runtime, Script::State& script, const Rect& playArea, const Shared<Core::BackgroundItem>& item,
        Shared<Core::BackgroundData> data, const Shared<Core::BackgroundConfiguration>& configuration, Handle<Draw::Texture> image);

    void Prepare() override;
    void Start() override;
    void Record() override { marked_ = picture_.vertices; }
    void Replay() override;
    void Render() override;
    void Stop() override;

private:
    struct MaskVertex {
        static std::vector<Draw::VertexAttribute> Layout() { return {{Draw::Attribute::Position, 2}}; }
        Vector2 position;
    };
    void Run() override;

    Script::State& script_;
    Rect playArea_;
    Shared<Core::BackgroundData> data_;
    ChosenBackground chosen_;
    Handle<Draw::Texture> image_;
    QuadMesh<ProjectedVertex> picture_{Assets::BackgroundImageMaterial};
    QuadMesh<MaskVertex> mask_{Assets::BackgroundMaskMaterial};
    std::vector<ProjectedVertex> marked_;
};

}  // namespace Vantrel::Runtimes
