// A server with the sample's content, which runs inside the gallery from the first use on and plays the maker's hosts too.
#pragma once
#include "support/ContentServer.h"

namespace Vantrel::Gallery {

Testing::ContentServer& OpenServer();

}  // namespace Vantrel::Gallery
