#include "Running/RunSession.h"

#include "Assets/Screen.h"
#include "Devices/CameraSystem.h"
#include "Logging/AnalyticsSystem.h"
#include "loop/Display.h"

namespace Vantrel::Runtimes {

RunSession::RunSession(String name, const Rect& playArea)
    : name_(std::move(name)), playArea_(playArea), windowSize_(Display::WindowSize()) {
    Analytics::AnalyticsSystem::LogLevelStartEvent(name_);
    Camera::CameraSystem::Focus(playArea);
    Screen::AutoRotation(false);
    Screen::NeverSleep(true);
    Display::HoldSize(true);
}

void RunSession::ReleaseWindowSize() { Display::HoldSize(false); }

bool RunSession::TryHoldWindowSize() {
    if (Display::WindowSize() != windowSize_) return false;
    Display::HoldSize(true);
    Camera::CameraSystem::Focus(playArea_);
    return true;
}

RunSession::~RunSession() {
    ReleaseWindowSize();
    Screen::AutoRotation(true);
    Screen::NeverSleep(false);
    Analytics::AnalyticsSystem::LogLevelEndEvent(name_);
}

}  // namespace Vantrel::Runtimes
