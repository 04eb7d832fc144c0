// What can go wrong on the way to a server and back, in the five kinds that the user is told apart. Everything else that a
// call raises is no network error.
#pragma once
#include "base/Error.h"
#include "base/String.h"

namespace Vantrel::Web {

struct InternetConnectionException final : Error {
    using Error::Error;
};
struct ServerConnectionException final : Error {
    using Error::Error;
};
// The server refused, with its own words where it gave any.
struct ServerHttpException final : Error {
    using Error::Error;
};
// The server speaks another version than this program.
struct ServerVersionTooOldException final : Error {
    explicit ServerVersionTooOldException(const String& header) : Error("version=" + header.ToStd()), version(header) {}
    String version;
};
struct ServerVersionTooNewException final : Error {
    explicit ServerVersionTooNewException(const String& header) : Error("version=" + header.ToStd()), version(header) {}
    String version;
};

}  // namespace Vantrel::Web
