#include "Devices/HapticSystem.h"

#include "loop/Window.h"

namespace Vantrel::Haptic {

void HapticSystem::Play(HapticType type) {
    switch (type) {
        case HapticType::Light: return Loop::Vibrate({0.4f, 20});
        case HapticType::Medium: return Loop::Vibrate({0.7f, 30});
        case HapticType::Heavy: return Loop::Vibrate({1, 50});
        case HapticType::Long: return Loop::Vibrate({1, 400});
    }
}

}  // namespace Vantrel::Haptic
