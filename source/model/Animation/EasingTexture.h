// All easing curves as a picture, for shaders: a row for each ease, in the order of their numbers, and its progress along it.
#pragma once
#include "draw/Texture.h"

namespace Vantrel::Animation::Easing {

// Made when first asked for, and again when it has been destroyed. What leaves 0 to 1 is cut off.
const Handle<Draw::Texture>& Texture();

}  // namespace Vantrel::Animation::Easing
