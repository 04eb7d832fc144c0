// What the platform delivers to the running app, as values to watch. The frame clock drives everything that happens in a
// frame: its watchers run in the order in which they were hooked, so the start-up order is the order within a frame.
#pragma once
#include "DeepLink/DeepLinkHandlers.h"
#include "base/Geometry.h"

namespace Vantrel::Lifecycle::LifecycleSystem {

// Before any system that watches these values.
void Initialize();
// After the settings: from then on frames follow the one for their rate.
void LateInitialize();

const Dep<double>& Time();          // seconds since the app started, set once per frame
const Dep<double>& Back();          // the time of the latest press of the back key that nobody has taken
const Dep<bool>& HasFocus();
const Dep<Rect>& ScreenSafeArea();  // in pixels, set once per frame, after the time

// For what lies over all screens: the back key is for the action alone until the current lifetime ends. Whoever has taken it
// last comes first.
void TakeBack(Action onPress);
bool IsBackTaken();
void PressBack();

// The latest link into the program, at first the one that started it, until a router has opened it and clears it. Null for
// none.
const Dep<Handle<DeepLink::IDeepLinkHandler>>& PendingLink();
void ClearDeepLink();

}  // namespace Vantrel::Lifecycle::LifecycleSystem
