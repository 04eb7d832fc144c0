// The recipes of the sounds that the catalogue lists. All are in D major, so that they go with the menu music.
#pragma once
#include <initializer_list>

#include "Sound.h"

namespace Assets {

struct Strike {
    int note;
    double at = 0, volume = 1;
};

// A sound under the finger: soft mallets, loudest at the given volume.
Sound Touch(int rate, double volume, std::initializer_list<Strike> strikes);
// Answers the tap that opens the program.
Sound Opening(int rate);
// Begins sharply, so that a moment can be heard.
Sound Click();

// The start sound leads into the menu music, which enters 1.6 s after it. The music is longer than 15.36 s, and after its
// end goes on from there.
Sound StartMusic();
Sound MenuMusic();

}  // namespace Assets
