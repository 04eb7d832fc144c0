// The pictures of the sample server's levels: every genre has a subject, and every level its own version of it.
#pragma once
#include <string>

#include "Image.h"

namespace SampleServer {

Assets::Image DrawCover(const std::string& genre, int seed);
// The same subjects, wide, for banners and the posts' pictures.
Assets::Image DrawBanner(const std::string& genre, int seed, int width, int height);

}  // namespace SampleServer
