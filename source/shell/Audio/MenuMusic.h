// The music of the menus. By itself it is the program's own, which loops; a screen that shows a level or a room asks for the
// music of that item, and gives it back when it is left. One piece fades out before the next begins. While the program is
// in the background, or a level runs, there is no music.
#pragma once
#include "Clients/ServerClient.h"

namespace Vantrel::Audio::MenuMusic {

// After the settings. There is no music until Start.
void Initialize();
// Unpacks the program's own music, before the first screen opens.
Task<> LoadBgm();

// Begins with a short sound at the given time of the app's clock, out of which the music grows. Only the first call does
// anything, and gives true.
bool Start(double startTime);
void Enable();
void Disable();  // also forgets the item

// Plays the preview, or if there is none that can be played, the item's whole music; until then, what sounds goes on. Does
// nothing when this music is playing already.
void Queue(Shared<Core::Vrl> bgm, Shared<Core::Vrl> preview, Handle<Clients::ServerClient> client);
// Goes back to the program's own music, unless another item is queued right after.
void Clear();

}  // namespace Vantrel::Audio::MenuMusic
