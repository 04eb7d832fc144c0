// Files that the user chooses. Each gives nothing when the user has chosen none and when another choice is still open; also
// when the program may not reach such files or something fails, which a popup on the router then explains. With the token of
// the screen that asks, the dialog closes when that is left.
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

// A picture with readable pixels, or null; also when the file is none.
Task<Handle<Draw::Texture>> PickImageForQRCode(Handle<Routing::Router> router, CancellationToken token = {});

}  // namespace GalleryUtils

}  // namespace Vantrel
