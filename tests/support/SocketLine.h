// The server's end of a web socket. Its frames are written out by hand, so that a test can also send what no library would.
#pragma once
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "support/LocalServer.h"

namespace Vantrel::Testing {

class SocketLine {
public:
    enum Kind { Continuation = 0, Text = 1, Binary = 2, Close = 8, Ping = 9, Pong = 10 };
    static std::string Frame(Kind kind, std::string_view content, bool isLast = true);

    // Accepts a request for a web socket. `run` has the connection until it returns, on one of the server's threads.
    static Answer Accept(const Request& request, std::function<void(SocketLine&)> run);

    explicit SocketLine(int socket) : socket_(socket) {}

    // Returns the next complete message, or nothing if the connection has ended. Answers pings in between.
    std::optional<std::string> Receive();

    // Any thread may call these.
    void Send(std::string_view bytes);
    void Hangup();   // closes the connection in the normal way
    void Break();    // as when a network fails

private:
    bool Read(void* bytes, size_t size) const;

    int socket_;
    std::mutex mutex_;
};

}  // namespace Vantrel::Testing
