// What the platform delivers to the running app, as values to watch. The frame clock drives everything that happens in a
// frame: its watchers run in the order in which they were hooked, so the start-up order is the order within a frame.
#pragma once
#include "DeepLink/DeepLinkHandlers.h"
#include "base/Geometry.h"

namespace Vantrel::Lifecycle::LifecycleSystem {

// Call it before the initialization of any system that watches these values.
void Initialize();
// Call it after the settings' initialization. From then on, the frame rate follows its setting.
void LateInitialize();

const Dep<double>& Time();          // seconds since the app started, set once per frame
const Dep<double>& Back();          // the time of the latest press of the back key; see CaptureBackKey
const Dep<bool>& HasFocus();
const Dep<Rect>& ScreenSafeArea();  // in pixels, set once per frame, after the time

// For popups, which lie over all screens: until the current lifetime ends, the back key only runs the action, and Back()
// does not change. The latest caller comes first.
void CaptureBackKey(Action onPress);
bool IsBackKeyCaptured();
void PressBack();

// The latest link into the program, at first the one that started it. The router that opens the link clears it. Null if
// there is none.
const Dep<Handle<DeepLink::IDeepLinkHandler>>& PendingLink();
void ClearDeepLink();

}  // namespace Vantrel::Lifecycle::LifecycleSystem
