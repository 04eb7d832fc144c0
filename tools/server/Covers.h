// The pictures of the sample server's levels: every genre has a subject, and every level its own version of it.
#pragma once
#include <string>

#include "Image.h"

namespace SampleServer {

Assets::Image DrawCover(const std::string& genre, int seed);
// The same subjects, wide, for banners and themes. `what` is a genre. "INDIE 2" takes colour scheme 2, "INDIE" a random one.
Assets::Image DrawBanner(const std::string& what, int seed, int width, int height);

}  // namespace SampleServer
