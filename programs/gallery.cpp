#include "gallery/Gallery.h"

int main() { return Vantrel::Gallery::Run(); }
