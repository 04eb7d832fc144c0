// What the program is heard through, and the audio clock that goes with it. From the first use on it looks for a sound
// device. While there is none, silence keeps time: whatever is scheduled still happens, and music is then heard where it is by
// now. Tests render by hand instead. For the main thread.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "sound/Mixer.h"
#include "sound/Track.h"

namespace Vantrel::Sound {

Mixer& GetMixer();
// Without one, nothing can be sounding.
bool IsOpen();

// Nanoseconds on the audio clock: the moment that is being heard now. A sound placed at such a time is heard then.
int64_t Now();

// The file's samples at the mixer's rate. The last file is kept, so that music goes on at once after a pause.
std::shared_ptr<Track> OpenTrack(const std::string& path);

// After a stall, all that is to be heard at once comes a little late. This ends it, with a short gap in what sounds: for
// moments in which nobody listens.
void ForgetStalls();

// From now on nothing sounds by itself: what the mixer renders is heard the moment it is rendered.
void OpenByHand(int rate = 48000);

// Ends all sound; for shutdown, and for tests that start the app anew.
void Close();

}  // namespace Vantrel::Sound
