// What can go wrong on the way to a server and back, in the five kinds that the user is told apart. Everything else that a
// call raises is no network error.
#pragma once
#include "base/Error.h"
#include "base/String.h"

namespace Vantrel::Web {

// No whole answer has come: one of the two that follow.
struct ConnectionException : Error {
    using Error::Error;
};
struct InternetConnectionException final : ConnectionException {
    using ConnectionException::ConnectionException;
};
struct ServerConnectionException final : ConnectionException {
    using ConnectionException::ConnectionException;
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
