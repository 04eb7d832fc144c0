#include "Running/RunSession.h"

#include "Assets/Screen.h"
#include "Devices/CameraSystem.h"
#include "Logging/AnalyticsSystem.h"
#include "loop/Display.h"

namespace Vantrel::Runtimes {

RunSession::RunSession(String name, const Rect& playArea) : name_(std::move(name)) {
    Analytics::AnalyticsSystem::LogLevelStartEvent(name_);
    Camera::CameraSystem::Focus(playArea);
    Screen::AutoRotation(false);
    Screen::NeverSleep(true);
    Display::HoldSize(true);
}

RunSession::~RunSession() {
    Display::HoldSize(false);
    Screen::AutoRotation(true);
    Screen::NeverSleep(false);
    Analytics::AnalyticsSystem::LogLevelEndEvent(name_);
}

}  // namespace Vantrel::Runtimes
