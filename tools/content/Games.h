// The sample games: how each one looks and sounds. What they do is in their scripts (tests/content/games).
#pragma once
#include "Pictures.h"
#include "Sound.h"

namespace Content {

using Assets::Instrument;
using Assets::Sound;

using Clip = std::pair<const char*, Sound>;
struct Scene {
    const char* subtitle;
    Assets::Image image;
    const char *color, *mask;  // around the image, and over it
};

struct Game {
    // A part of the game, such as its skin. Lists show the subtitle below the game's title.
    template <class T> struct Part {
        const char* subtitle;
        T content;
    };

    std::string name;  // also of the folder with its scripts and levels
    const char *title, *subtitle;
    Part<Atlas> skin;
    Scene background;
    Part<std::vector<Clip>> effect;
    Part<Atlas> particle;
    std::vector<std::pair<const char*, Scene>> levels;  // by their files' names, each with a background of its own
};

Game MakeRoad();
Game MakePond();

}  // namespace Content
