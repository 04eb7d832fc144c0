// The sample games that the build makes of tests/content: engines with all they need, and levels to play.
#pragma once
#include <filesystem>

#include "Core/LevelItem.h"
#include "Engine/Tutorial/EngineTutorialRuntime.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "Level/Play/LevelPlayRuntime.h"
#include "Level/Preview/LevelPreviewRuntime.h"
#include "Level/Watch/LevelWatchRuntime.h"
#include "Storage/TempContainer.h"
#include "files/Gzip.h"
#include "files/Zip.h"

namespace Vantrel {

class SampleGame {
public:
    // A package, to import or to serve: Testing::Content::FromPackage(SampleGame::File()).
    static std::filesystem::path File();

    SampleGame();
    const std::vector<Shared<Core::LevelItem>>& Levels() const { return levels_; }  // of each game, the easy one first
    std::string Read(const Shared<Core::Vrl>& resource) const;
    // Reads a document, and validates it as the program does.
    template <class T> Shared<T> Read(const Shared<Core::Vrl>& resource) const {
        return Validator::Validate(Json::Deserialize<T>(Files::Gunzip(Read(resource))));
    }

    // Everything that a play of the level needs, without sounds. LoadSounds adds them, and converts them into the folder.
    Runtimes::Level::Play::LevelPlaySetup MakeSetup(const Shared<Core::LevelItem>& level) const;
    // The same for watching it, without sounds.
    Runtimes::Level::Watch::LevelWatchSetup MakeWatch(
        const Shared<Core::LevelItem>& level, const Runtimes::Level::Watch::Recording& recording = {}) const;
    static Task<> LoadSounds(const SampleGame* game, Runtimes::Level::Play::LevelPlaySetup* setup, const TempContainer* folder);

    // Prepared runtimes with their displays, also without sounds. The tutorial is that of the level's engine.
    Handle<Runtimes::Engine::Tutorial::EngineTutorialRuntime> MakeTutorial(const Shared<Core::LevelItem>& level) const;
    Handle<Runtimes::Level::Preview::LevelPreviewRuntime> MakePreview(const Shared<Core::LevelItem>& level) const;

private:
    Files::ZipReader package_;
    std::vector<Shared<Core::LevelItem>> levels_;
};

}  // namespace Vantrel
