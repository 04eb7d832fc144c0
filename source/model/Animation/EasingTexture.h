// All easing curves as a texture, for shaders. Each row has the curve of one ease, in the order of their numbers.
#pragma once
#include "draw/Texture.h"

namespace Vantrel::Animation::Easing {

// Created by the first call, and again if it has been destroyed. Values are clamped to the range from 0 to 1.
const Handle<Draw::Texture>& Texture();

}  // namespace Vantrel::Animation::Easing
