// A connection over which both sides send texts whenever they like.
//
//     WebSocket socket("wss://example.org/room");
//     co_await socket.Open(token);
//     socket.Send("Hello");
//     for (; socket.GetState() == WebSocket::State::Open; co_await Frame::Next(token)) {
//         while (auto text = socket.TakeText()) Read(*text);
//     }
//
// A thread of its own answers the other side and tells it that this one is still there, so a connection survives frames that
// take long. When this object goes, the connection is dropped at once.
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
    // Fails when there is no such server, or it does not want to. Takes as long as the other side does.
    Task<> Open(CancellationToken token);

    enum class State {
        Connecting,  // also before Open
        Open,
        Closed,      // by the other side, as is proper
        Lost,
        Unreadable,  // the other side has sent what no text can be, or one without an end
    };
    State GetState() const;

    // The next whole text that has arrived; nothing when there is none. Some may still be there when the state has changed.
    std::optional<std::string> TakeText();
    // Texts leave in their order. What cannot be sent any more is dropped.
    void Send(std::string text);

private:
    struct Connection;
    template <class Stream> struct ConnectionOver;
    static Task<> AwaitOpening(std::shared_ptr<Connection> connection, CancellationToken token);

    std::shared_ptr<Connection> connection_;
};

}  // namespace Vantrel::Web
