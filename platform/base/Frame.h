// The main thread's clock, and what waits for it: next frames, delays, and results that workers hand over. The frame loop
// (loop/) calls Begin and RunDue once per frame; tests move the clock by hand.
#pragma once
#include <functional>

#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Frame {

// Seconds since the program's start. Frame time stands still within a frame; real time goes on, from the same origin.
double Time();
double Delta();
double RealTime();
int Number();

// Waits end in a later frame, never in the same one, and raise Cancelled as soon as their token is cancelled.
Task<> Next(CancellationToken token = {});
Task<> Delay(double seconds, CancellationToken token = {});  // counted in frame time
Task<> Until(std::function<bool()> condition, CancellationToken token = {});  // asked once per frame
// A wait that somebody else ends, at once, unless it is cancelled with all others.
Completion<> Open();

// Runs the function on the main thread, in the next frame's step for due waits or before it, while the loop waits for that
// frame. Any thread may call this.
void Post(std::function<void()> function);
// Called (on any thread) when something is posted and nothing else waits, so that a resting loop wakes up.
void SetWakeUp(std::function<void()> wakeUp);

// For the frame loop: sets the frame's time, then runs what is due. An error that escapes is logged and the rest runs.
void Begin(double time);
void RunDue();
void RunPosted();  // only what is posted
// Cancels every wait: for shutdown, and for tests that start the app anew.
void CancelAll();

// Tests replace the real clock.
void SetRealTime(std::function<double()> clock);

}  // namespace Vantrel::Frame
