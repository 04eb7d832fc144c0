// Gzip streams: the form in which most documents travel and are stored.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>

namespace Vantrel::Files {

// Equal bytes always give equal streams, so that stored documents can be named by their hash.
std::string Gzip(std::string_view bytes);

// Fails if the stream is not gzip, is damaged or cut off, or unpacks to more bytes than the limit: a few megabytes from
// outside can become many gigabytes.
std::string Gunzip(std::string_view stream, size_t limit = size_t(128) << 20);

}  // namespace Vantrel::Files
