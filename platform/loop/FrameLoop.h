// The frame loop: what happens in a frame, in which order, and when the next one begins. The window's program and the
// tests' device without a screen run the same frames.
#pragma once
#include <functional>
#include <span>
#include <string_view>

#include "loop/Event.h"
#include "scene/Object.h"

namespace Vantrel::Loop {

// Where the platform speaks to the program: a component of this kind on the object named "Lifecycle".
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

// What pointers and text fields do in a frame; input/ fills this in.
struct InputSteps {
    std::function<void(std::span<const Event>)> touches;  // all events of the frame, also when there are none
    std::function<void()> pointer;                        // pointer events into the scene
    std::function<void()> fields;                         // upkeep of the text field that is edited
    std::function<bool()> isEditing;                      // then Escape belongs to the text field
};
void SetInput(InputSteps steps);

// Adds an event to those of the next frame.
void Push(Event event);

// Runs one frame at the given time; gives whether its picture is a new one. An error that leaves a step is logged, and the
// other steps run.
bool RunFrame(double time);

// Runs frames at the target rate until the window is closed or Quit is called. What is pressed or let go is answered at once,
// in a frame between the others. Nothing is drawn while the window is hidden, and frames are few then.
void Run();
void Hurry();  // with the next frame
void Quit();
void SetTargetRate(int framesPerSecond);  // 0 for that of the display on which the window is

// Ends everything that lives in the app: waits, watches, the scene, sound, workers.
void TearDown();

}  // namespace Vantrel::Loop
