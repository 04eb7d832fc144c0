// A connection over which both sides send texts whenever they like.
//
//     WebSocket socket("wss://example.org/room");
//     co_await socket.Open(token);
//     socket.Send("Hello");
//     for (; socket.GetState() == WebSocket::State::Open; co_await Frame::Next(token)) {
//         while (auto text = socket.TakeText()) Read(*text);
//     }
//
// Each connection has a thread of its own, which answers the other side and keeps the connection alive even during long
// frames. Destroying this object drops the connection at once.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Web {

class WebSocket {
public:
    // Fails for any address that does not begin with ws: or wss:.
    explicit WebSocket(std::string_view address);
    WebSocket(const WebSocket&) = delete;
    ~WebSocket();

    // For the request that opens the connection. Fails for a value with control characters.
    void SetHeader(std::string_view name, std::string_view value);
    // Fails if the server cannot be reached or refuses. Waits as long as the server takes, unless the token is cancelled.
    Task<> Open(CancellationToken token);

    enum class State {
        Connecting,  // also before Open
        Open,
        Closed,      // properly, by the other side
        Lost,
        Unreadable,  // the other side has sent an invalid text, or one that is too long
    };
    State GetState() const;

    // The next whole text that has arrived, if any. Some may be left after the connection has ended.
    std::optional<std::string> TakeText();
    // Texts are sent in order. While the connection is not open, they are dropped.
    void Send(std::string text);

private:
    struct Connection;
    template <class Stream> struct ConnectionOver;
    static Task<> AwaitOpening(std::shared_ptr<Connection> connection, CancellationToken token);

    std::shared_ptr<Connection> connection_;
};

}  // namespace Vantrel::Web
