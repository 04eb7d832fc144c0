// The program's sound output, and the audio clock that goes with it. From the first use on it looks for a sound device.
// While there is none, the mixer plays into silence: scheduled sounds pass as usual, and when a device appears, music is
// heard from where it is by then. Tests render by hand instead. Main thread only.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "sound/Mixer.h"
#include "sound/Track.h"

namespace Vantrel::Sound {

Mixer& GetMixer();
// Whether there is an output yet. Without one, nothing can be playing.
bool IsOpen();

// The moment that is being heard now, in nanoseconds on the audio clock. A sound scheduled for such a moment is heard then.
int64_t Now();

// The file's samples at the mixer's rate. The last file is kept, so that music goes on at once after a pause.
std::shared_ptr<Track> OpenTrack(const std::string& path);

// After a stall the device gets a longer buffer. Sounds that should play at once, such as those of taps, are then a little
// late. This makes the buffer short again, with a brief gap in the sound: call it at moments when nobody listens.
void ForgetStalls();

// For tests: from now on no device plays. The audio clock moves on only when the test lets the mixer render.
void OpenByHand(int rate = 48000);

// Ends all sound; for shutdown, and for tests that start the app anew.
void Close();

}  // namespace Vantrel::Sound
