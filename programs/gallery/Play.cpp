// The sample game, to be played.
#include "Assets/Assets.h"
#include "Results/Results.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "gallery/Gallery.h"
#include "support/SampleGame.h"

namespace Vantrel::Gallery {

using namespace Runtimes::Level::Play;
using namespace UI::Common;

[[clang::no_destroy]] static Handle<LevelPlayRuntime> running;

static Task<> Play(Shared<Core::LevelItem> level) {
    Close();
    auto files = std::make_shared<TempContainer>();
    SampleGame game;
    auto setup = game.MakeSetup(level);
    co_await SampleGame::LoadSounds(&game, &setup, files.get());
    running = New<LevelPlayRuntime>(std::move(setup));
    running->screens = Routes::MakePlayScreens(*running);
    running->Prepare();
    Action leave = [files] {
        std::exchange(running, nullptr)->Dispose();
        Open();
    };
    running->launchAgain = leave;
    co_await running->Start([leave](int, Core::GameplayResult) { leave(); });
}

static const Page page("play", [] {
    std::vector<Handle<UI::Widget>> buttons;
    for (auto& level : SampleGame().Levels()) {
        buttons.push_back(New<ImgLblBtn>()->Icon(Assets::Level.Get())->Title(level->title)->Width(400)->OnClick([level] {
            return Play(level);
        }));
    }
    return New<Rows>()->Gap(20)->Children(buttons);
});

}  // namespace Vantrel::Gallery
