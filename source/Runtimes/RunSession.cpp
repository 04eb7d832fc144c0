/*
 * Ties the state of the device to the life of one object: rotation is off and the screen stays
 * awake from construction to destruction, and both ends are logged under the same name.
 */
#include "Runtimes/RunSession.h"

#include "Analytics/AnalyticsSystem.h"
#include "Camera/CameraSystem.h"
#include "Screen.h"

namespace Vantrel::Runtimes {

RunSession::RunSession(String name, const Rect& playArea) : name_(std::move(name)) {
    Analytics::AnalyticsSystem::LogLevelStartEvent(name_);
    Camera::CameraSystem::Focus(playArea);
    Screen::AutoRotation(false);
    Screen::NeverSleep(true);
}

RunSession::~RunSession() {
    Screen::AutoRotation(true);
    Screen::NeverSleep(false);
    Analytics::AnalyticsSystem::LogLevelEndEvent(name_);
}

}  // namespace Vantrel::Runtimes
