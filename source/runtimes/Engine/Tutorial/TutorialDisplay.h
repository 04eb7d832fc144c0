// The UI over a tutorial: the instruction, and the buttons to the next lesson and back.
#pragma once
#include "Display/EndlessScreens.h"
#include "Engine/Tutorial/EngineTutorialRuntime.h"

namespace Vantrel::Runtimes::Engine::Tutorial {

class TutorialDisplay : public EndlessScreens {
public:
    explicit TutorialDisplay(EngineTutorialRuntime& tutorial)
        : EndlessScreens(tutorial, tutorial.Setup().engine->title), tutorial_(tutorial) {}

    std::vector<Routes::DebugEntry> MakeDebugEntries() override;

private:
    std::vector<RunElement> MakeElements() override;
    EngineTutorialRuntime& tutorial_;
};

}  // namespace Vantrel::Runtimes::Engine::Tutorial
