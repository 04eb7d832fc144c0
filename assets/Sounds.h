// The recipes of the sounds that the catalogue lists. All are in D major, so that they go with the menu music.
#pragma once
#include <initializer_list>

#include "Sound.h"

namespace Assets {

struct Strike {
    int note;
    double at = 0, volume = 1;
};

// The sound of a touch: soft mallets. `volume` is that of its loudest moment.
Sound Touch(int rate, double volume, std::initializer_list<Strike> strikes);
// Answers the tap that opens the program.
Sound Opening(int rate);
// Begins sharply, so that its exact moment can be heard.
Sound Click();

// The start sound leads into the menu music, which begins 1.6 s after the start sound does. At its end, the music goes back
// to 15.36 s.
Sound StartMusic();
Sound MenuMusic();

}  // namespace Assets
