#include "App.h"
#include "gallery/Gallery.h"

// The one argument is the link that the program is opened with. Until there is a title screen, the gallery is in its place.
int main(int count, char** arguments) { return Vantrel::App::Run(count > 1 ? arguments[1] : "", Vantrel::Gallery::Open); }
