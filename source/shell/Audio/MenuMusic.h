// The music of the menus. Normally, the program's own music plays in a loop. A screen that shows a level or a room requests
// the music of that item, and releases it when the screen is left. One piece fades out before the next begins. While the
// program is in the background, or a level runs, there is no music.
#pragma once
#include "Clients/ServerClient.h"

namespace Vantrel::Audio::MenuMusic {

// Call it after the settings' initialization. There is no music until Start.
void Initialize();
// Unpacks the program's own music, before the first screen opens.
Task<> LoadBgm();

// Begins with a short sound at the given time of the app's clock, which leads into the music. Returns false, and does
// nothing, if the music has already been enabled.
bool Start(double startTime);
void Enable();
void Disable();  // also forgets the item's music

// Plays the preview, or the item's whole music if no preview can be played. Until it is ready, the present music goes on.
// Does nothing if this music is already playing.
void Queue(Shared<Core::Vrl> bgm, Shared<Core::Vrl> preview, Handle<Clients::ServerClient> client);
// Returns to the program's own music, unless another item is queued within half a second.
void Clear();

}  // namespace Vantrel::Audio::MenuMusic
