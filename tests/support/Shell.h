// The systems that widgets need, without a window and without the rest of the program.
#pragma once
#include "Animation/AnimationSystem.h"
#include "Canvas/CanvasSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ContentSystem.h"
#include "Theme/ThemeSystem.h"
#include "UI/NativeWidget.h"
#include "support/Device.h"
#include "support/MakersHosts.h"

namespace Vantrel {

struct Shell {
    MakersHosts hosts;
    Device device;

    Shell(int width, int height) : device(width, height) {
        Lifecycle::LifecycleSystem::Initialize();
        Animation::AnimationSystem::Initialize(Lifecycle::LifecycleSystem::Time());
        UI::UISystem::Initialize();
        Content::ContentSystem::Initialize();
        Settings::SettingsSystem::Initialize();
        Theme::ThemeSystem::Initialize();
        Settings::SettingsSystem::LateInitialize();
        Canvas::CanvasSystem::Initialize(Settings::UI::Scale);
    }
};

}  // namespace Vantrel
