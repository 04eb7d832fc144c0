// Short shakes under the fingers, when a running level asks for them.
#pragma once

namespace Vantrel::Haptic {

enum class HapticType { Light = 1, Medium, Heavy, Long };

namespace HapticSystem {
// Scripts supply the number: what is no type does nothing.
void Play(HapticType type);
}

}  // namespace Vantrel::Haptic
