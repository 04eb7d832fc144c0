// The five kinds of network errors that messages to the user distinguish. Any other error of a call is not a network error.
#pragma once
#include "base/Error.h"
#include "base/String.h"

namespace Vantrel::Web {

// No complete answer has arrived: one of the two that follow.
struct ConnectionException : Error {
    using Error::Error;
};
struct InternetConnectionException final : ConnectionException {
    using ConnectionException::ConnectionException;
};
struct ServerConnectionException final : ConnectionException {
    using ConnectionException::ConnectionException;
};
// The server refused the request. The message is the server's own if it has sent one.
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
