// Dialogs in which the user chooses a file. They return nothing if the user chooses none, or if another dialog is still
// open; also if the program has no permission or something fails, which a popup on the router then explains. With the token
// of the calling screen, the dialog closes when the screen is left.
#pragma once
#include "Routing/Router.h"
#include "draw/Texture.h"

namespace Vantrel {

namespace FileUtils {

// The file's path, or null.
Task<String> PickFileForImport(Handle<Routing::Router> router, CancellationToken token = {});
// Saves a copy of the file where the user wants it.
Task<bool> PickFileForExport(String path, Handle<Routing::Router> router, CancellationToken token = {});
void ShowPermissionError(const Handle<Routing::Router>& router);

}  // namespace FileUtils

namespace GalleryUtils {

// A picture with readable pixels, or null, also if the file is no picture.
Task<Handle<Draw::Texture>> PickImageForQRCode(Handle<Routing::Router> router, CancellationToken token = {});

}  // namespace GalleryUtils

}  // namespace Vantrel
