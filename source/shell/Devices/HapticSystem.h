// Short vibrations of the device, which a running level asks for.
#pragma once

namespace Vantrel::Haptic {

enum class HapticType { Light = 1, Medium, Heavy, Long };

namespace HapticSystem {
// The number comes from scripts: one that is no HapticType does nothing.
void Play(HapticType type);
}

}  // namespace Vantrel::Haptic
