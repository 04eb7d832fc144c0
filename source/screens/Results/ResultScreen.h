// What the screens after a play and after watching have in common: the level's cover in the background, and its music.
#pragma once
#include "Assets/Assets.h"
#include "Browsing/ItemMusic.h"
#include "I18n/Runtimes.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

template <class Signal> struct ResultScreen : Routing::StepRoute<Signal> {
    Shared<Core::LevelItem> level;
    Source source;

    ResultScreen(Shared<Core::LevelItem> ended, Source from) : level(std::move(ended)), source(std::move(from)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Level; }
    Dep<String> MenuTitle() override { return I18n::Runtimes.Level.Result.Title; }

    // To be called in Setup. Returns the background.
    UI::Widgets ShowLevel() {
        FollowWithPreview(*this, Ref<Shared<Core::IItem>>(level), source, PreviewPlace::Result);
        auto getTexture = [this](CancellationToken run) { return source->GetThumbnail(level, {.token = run}); };
        return this->CreateBanner({.getTexture = getTexture, .fullWidth = true, .scrollable = true});
    }
};

}  // namespace Vantrel::Routes
