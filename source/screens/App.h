// The program's start. All systems are initialized here, each after those that it depends on. Within a frame they run in the
// same order, because the watchers of the frame clock run in the order in which they were added.
#pragma once
#include <functional>
#include <string>

#include "base/Task.h"

namespace Vantrel::App {

// Ends when the title has been started. A step that fails ends the start; those after it never run.
Task<> Main();

// Runs the whole program in its window, and returns the exit status. If it is already running, that instance gets the link
// and comes to the front, and this one ends at once. `prepare` runs once the window is open, before all systems start. If
// the program cannot start, `tellFailure` shows the reason, because users who open it from the desktop see no log.
using TellFailure = std::function<void(const std::string& reason)>;
int Run(const std::string& launchLink, const std::function<void()>& prepare = [] {},
    const TellFailure& tellFailure = [](auto&) {});

}  // namespace Vantrel::App
