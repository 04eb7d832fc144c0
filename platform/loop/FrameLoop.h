// The frame loop: what happens in a frame, in which order, and when the next one begins. The program and the tests'
// headless device run the same frames.
#pragma once
#include <functional>
#include <span>
#include <string_view>

#include "loop/Event.h"
#include "scene/Object.h"

namespace Vantrel::Loop {

// Through this the platform calls the program: a component of this type on the object named "Lifecycle".
class Receiver : public Scene::Component {
public:
    virtual void OnFrame() {}
    virtual void OnFocusChanged(bool) {}
    // "BackButtonPressed" with any text, "ReceiveDeepLink" with the link, and "CannotOpenOutside" with the address.
    virtual void OnMessage(std::string_view, std::string_view) {}
};
void SendMessage(std::string_view name, std::string_view text);

// The link with which the program was opened; empty without one.
void SetLaunchLink(std::string link);
const std::string& LaunchLink();

// What input does in each frame; input/ fills this in.
struct InputSteps {
    std::function<void(std::span<const Event>)> touches;  // gets all events of the frame; called even if there are none
    std::function<void()> pointer;                        // sends pointer events to the scene
    std::function<void()> fields;                         // updates the text field that has the focus
    std::function<bool()> isEditing;                      // if so, Escape belongs to the text field
};
void SetInput(InputSteps steps);

// Adds an event to those of the next frame.
void Push(Event event);

// Runs one frame at the given time; returns whether it has drawn a new picture. If a step throws, that is logged and
// the others still run.
bool RunFrame(double time);

// Runs frames at the target rate until the window is closed or Quit is called. A press or release gets an extra frame
// at once, if there is time for one. While the window is hidden, frames are few and nothing is drawn.
void Run();
void AskForExtraFrame();  // also at once, if there is time
void Quit();
void SetTargetRate(int framesPerSecond);  // 0 for the refresh rate of the window's display

// Ends everything that lives in the app: waits, watches, the scene, sound, workers.
void TearDown();

}  // namespace Vantrel::Loop
