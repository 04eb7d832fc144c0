// Plays small levels in the whole program.
#pragma once
#include <gmock/gmock.h>

#include "loop/FrameLoop.h"
#include "runtimes/Level/SmallLevel.h"
#include "support/StartedApp.h"

namespace Vantrel::Tests {

inline constexpr double FrameLength = 1 / 64.0;

// Judges itself at its time, with the given judgment and accuracy.
inline const SmallLevel::Archetype Note{
    .name = "Note",
    .imports = {"time", "judgment", "accuracy"},
    .updateSequential = R"(If(GreaterOr(Get(1001, 0), Get(4001, 0)),
        Execute(Set(4005, 0, Get(4001, 1)), Set(4005, 1, Get(4001, 2)), Set(4004, 0, 1)), 0))",
};

struct PlayTest : testing::Test {
    explicit PlayTest(int width = 1422, int height = 800) : app(width, height) {}

    StartedApp app;
    SmallLevel level;
    Handle<LevelPlayRuntime> play;

    void AddNote(float time, float judgment = 1, float accuracy = 0) {
        level.AddEntity("Note", {{"time", time}, {"judgment", judgment}, {"accuracy", accuracy}});
    }
    // The level's time 0 is the device's time now.
    void Start(LevelPlaySetup setup) {
        play = SmallLevel::Play(std::move(setup));
        play->Start(app.device.Time());
    }
    void Start() { Start(level.Setup()); }
    void AdvanceTo(double time) { app.device.Advance(play->StartTime() + time - app.device.Time()); }
    void SetFocus(bool hasFocus) {
        Loop::Push({app.device.Time(), Loop::FocusEvent{hasFocus}});
        app.device.RunFrame();
    }
    float Memory(int index) { return play->Context().script[Block::Memory][index]; }
    ~PlayTest() override {
        if (play) play->Dispose();
    }
};

}  // namespace Vantrel::Tests
