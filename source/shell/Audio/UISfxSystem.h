// The short sounds of the interface. A press has a head, heard at once; the click that follows has a tail, which waits until
// the head can be told from it.
#pragma once

namespace Vantrel::Audio {

enum class UISfxType { Start, HeadNormal, TailNormal, HeadSuccess, TailSuccess, HeadWarning, TailWarning };

namespace UISfxSystem {

void Initialize();
void Play(UISfxType type);
// Soon; takes the place of one that still waits.
void Schedule(UISfxType type);

}  // namespace UISfxSystem

}  // namespace Vantrel::Audio
