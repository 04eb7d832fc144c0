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

// Waits end in a later frame, never in the same one, and throw Cancelled as soon as their token is cancelled.
Task<> Next(CancellationToken token = {});
Task<> Delay(double seconds, CancellationToken token = {});  // counted in frame time
Task<> Until(std::function<bool()> condition, CancellationToken token = {});  // checked once per frame
// A wait that is completed by hand, with immediate effect. CancelAll cancels it like all others.
Completion<> ManualWait();

// Runs the function on the main thread: while the loop waits for the next frame, or in that frame's RunDue at the
// latest. Any thread may call this.
void Post(std::function<void()> function);
// Post calls this on its caller's thread, unless another function is already waiting. It must wake the loop if that sleeps.
void SetWakeUp(std::function<void()> wakeUp);

// For the frame loop: sets the frame's time, then runs what is due. If a function throws, that is logged and the rest runs.
void Begin(double time);
void RunDue();
void RunPosted();  // only what is posted
// Cancels every wait: for shutdown, and for tests that start the app anew.
void CancelAll();

// Tests replace the real clock.
void SetRealTime(std::function<double()> clock);

}  // namespace Vantrel::Frame
