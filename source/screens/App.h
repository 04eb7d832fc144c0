// The program's start. Every system begins here, in the one order in which each finds what it relies on. It is the order
// within a frame too, as the watchers of the frame clock run in the order in which they began.
#pragma once
#include <functional>
#include <string>

#include "base/Task.h"

namespace Vantrel::App {

// Ends when the title has been started. A step that fails ends the start; those after it never run.
Task<> Main();

// The whole program in its window; gives the exit status. When it already runs, that one gets the link and comes to the
// front, and this one ends at once. What it needs before all systems start can be made ready once the window is there. When it
// cannot start, the reason is told, since whoever opens it from the desktop sees no log.
using TellFailure = std::function<void(const std::string& reason)>;
int Run(const std::string& launchLink, const std::function<void()>& prepare = [] {},
    const TellFailure& tellFailure = [](auto&) {});

}  // namespace Vantrel::App
