#include "gallery/Gallery.h"

// Until there is a title screen, the program shows what has been built so far.
int main() { return Vantrel::Gallery::Run(); }
