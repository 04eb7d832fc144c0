// What the sample game looks like: the skin's and the particles' textures, with the documents that say what lies where.
#pragma once
#include <nlohmann/json.hpp>

#include "Image.h"

namespace Content {

struct Atlas {
    Assets::Image image;
    nlohmann::json data;
};
Atlas MakeSkin();
Atlas MakeParticles();

// A square from the middle of a picture.
Assets::Image Square(const Assets::Image& picture, int size);

}  // namespace Content
