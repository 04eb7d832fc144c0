// The short sounds of the interface. A press plays a head sound at once. The click that follows plays a tail sound, at least
// 0.05 seconds later, so that the two can be told apart.
#pragma once

namespace Vantrel::Audio {

enum class UISfxType { Start, HeadNormal, TailNormal, HeadSuccess, TailSuccess, HeadWarning, TailWarning };

namespace UISfxSystem {

void Initialize();
void Play(UISfxType type);
// Plays the sound 0.05 seconds after the latest one, or in the next frame if more time has passed. Replaces a sound that is
// still waiting.
void Schedule(UISfxType type);

}  // namespace UISfxSystem

}  // namespace Vantrel::Audio
