// The pause screen of previews, tutorials and watched levels: the user can leave the run, and developers can look into it.
// Plays have a screen of their own.
//
//     ShowOverlay([=] { return New<PauseScreen>(Assets::Watch); }, false, [=](bool leaves) { ... });
#pragma once
#include "Assets/Assets.h"
#include "Routing/Steps.h"

namespace Vantrel::Runtimes {

// Reports true when the user wants to leave the run.
class PauseScreen : public Routing::StepRoute<bool> {
public:
    explicit PauseScreen(Handle<Draw::Texture> icon) : icon_(std::move(icon)) {}

    // One more section, for developers.
    using MakeSection = std::function<Routing::RouteSection(Routing::Route& route)>;
    PROPERTY(MakeSection, makeDebug, MakeDebug)

    Handle<Draw::Texture> MenuIcon() override { return icon_; }
    Dep<String> MenuTitle() override;
    Task<Routing::RouteContent> Setup() override;

private:
    Handle<Draw::Texture> icon_;
};

}  // namespace Vantrel::Runtimes
