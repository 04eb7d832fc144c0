#include "web/WebSocket.h"

#define BOOST_ASIO_HAS_CO_AWAIT 1  // Boost does not know that this compiler has coroutines
#include <netinet/tcp.h>

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/connect.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <mutex>
#include <thread>

#include "base/Frame.h"
#include "base/Limits.h"
#include "web/Transfer.h"
#include "web/Uri.h"

namespace Vantrel::Web {

namespace asio = boost::asio;
namespace websocket = boost::beast::websocket;
using asio::ip::tcp, asio::use_awaitable;
using namespace std::chrono_literals;

static constexpr auto KeepAliveInterval = 5s;
static constexpr int MostSilenceMilliseconds = 20'000;  // until unconfirmed data ends the connection

namespace {

// A socket that is closed at once, without waiting for the other side to close it, which may never happen.
struct Line : tcp::socket {
    using tcp::socket::socket;
};
struct SecureLine : asio::ssl::stream<Line> {
    using asio::ssl::stream<Line>::stream;
};
Line& LineOf(Line& line) { return line; }
Line& LineOf(SecureLine& line) { return line.next_layer(); }
template <class Stream, class Done>
requires std::same_as<Stream, Line> || std::same_as<Stream, SecureLine>
void async_teardown(boost::beast::role_type, Stream& stream, Done&& done) {
    boost::system::error_code error;
    LineOf(stream).close(error);
    asio::post(stream.get_executor(), [done = std::forward<Done>(done)]() mutable { done(boost::system::error_code()); });
}

}  // namespace

// Used only by the connection's own thread, except for the members that say otherwise.
struct WebSocket::Connection {
    Uri uri;
    Headers headers;
    asio::io_context context{1};

    std::atomic<State> state = State::Connecting;  // for both threads
    std::exception_ptr refusal;                    // written before the state changes from Connecting

    std::mutex mutex;  // for `texts` and `textBytes`
    std::deque<std::string> texts;
    size_t textBytes = 0;

    std::deque<std::string> outgoing;
    bool isDropped = false;

    virtual ~Connection() = default;
    virtual void Start() = 0;
    virtual void Drop() = 0;
    virtual void Write() = 0;

    // Whether too many texts wait to be taken. Reading pauses then, so that a server cannot fill the memory.
    bool IsFull() {
        std::lock_guard lock(mutex);
        return !Limits::DocumentBytes.Allows(static_cast<int64_t>(textBytes));
    }
    static size_t Measure(const std::string& text) { return sizeof text + text.size(); }  // empty ones count too
    void Deliver(std::string text) {
        std::lock_guard lock(mutex);
        textBytes += Measure(text);
        texts.push_back(std::move(text));
    }
    std::optional<std::string> Take() {
        std::lock_guard lock(mutex);
        if (texts.empty()) return std::nullopt;
        std::string text = std::move(texts.front());
        texts.pop_front();
        textBytes -= Measure(text);
        return text;
    }
    void End(const boost::system::system_error& error) {
        auto code = error.code();
        bool isUnreadable = code == websocket::error::message_too_big || code == websocket::error::bad_frame_payload;
        bool isExpected = code == websocket::error::closed || code == asio::error::operation_aborted;  // dropped from this side
        std::string address(ForLog(uri.Text()));
        if (state == State::Connecting) {
            Error refused(error.what());
            refused.subject = address;
            refusal = std::make_exception_ptr(refused);
        } else if (!isExpected) {
            Log(LogLevel::Warning, std::string("A connection was lost: ") + error.what() + "\nfor " + address);
        }
        state = code == websocket::error::closed ? State::Closed : isUnreadable ? State::Unreadable : State::Lost;
    }
};

template <class Stream> struct WebSocket::ConnectionOver : Connection {
    template <class... Arguments> explicit ConnectionOver(Arguments&... arguments) : socket(context, arguments...) {}

    websocket::stream<Stream> socket;
    tcp::resolver resolver{context};
    asio::steady_timer timer{context}, pause{context};

    void Start() override { asio::co_spawn(context, Run(), asio::detached); }
    void Drop() override {
        boost::system::error_code error;
        isDropped = true;
        resolver.cancel();
        timer.cancel();
        pause.cancel();
        LineOf(socket.next_layer()).close(error);
    }
    void Write() override { asio::co_spawn(context, WriteAll(), asio::detached); }

    asio::awaitable<void> Run() {
        try {
            co_await Connect();
            state = State::Open;
            asio::co_spawn(context, KeepAlive(), asio::detached);
            co_await ReadAll();
        } catch (const boost::system::system_error& error) {
            End(error);
        }
        Drop();
    }

    asio::awaitable<void> Connect() {
        std::string port = uri.port ? std::to_string(*uri.port) : uri.scheme == "wss" ? "443" : "80";
        bool isIPv6 = uri.host.starts_with('[');
        std::string host = isIPv6 ? uri.host.substr(1, uri.host.size() - 2) : uri.host;
        auto endpoints = co_await resolver.async_resolve(host, port, use_awaitable);
        if (isDropped) throw boost::system::system_error(asio::error::operation_aborted);
        Line& line = LineOf(socket.next_layer());
        co_await Reach(line, endpoints);
        line.set_option(tcp::no_delay(true));
        line.set_option(asio::detail::socket_option::integer<IPPROTO_TCP, TCP_USER_TIMEOUT>(MostSilenceMilliseconds));
        if constexpr (std::same_as<Stream, SecureLine>) {
            SSL_set_tlsext_host_name(socket.next_layer().native_handle(), host.c_str());
            socket.next_layer().set_verify_callback(asio::ssl::host_name_verification(host));
            co_await socket.next_layer().async_handshake(asio::ssl::stream_base::client, use_awaitable);
        }
        socket.read_message_max(Limits::DocumentBytes.most);
        socket.set_option(websocket::stream_base::decorator([this](websocket::request_type& request) {
            for (auto& [name, value] : headers) request.set(name, value);
        }));
        std::string target = uri.path + (uri.query.empty() ? "" : "?" + uri.query);
        co_await socket.async_handshake(uri.port ? uri.host + ":" + port : uri.host, target, use_awaitable);
    }

    // A dead address never answers, so each of several gets half a second. If none has answered, each gets twice as long.
    asio::awaitable<void> Reach(Line& line, const tcp::resolver::results_type& endpoints) {
        using Clock = std::chrono::steady_clock;
        for (auto patience = 500ms;; patience *= 2) {
            boost::system::error_code error, ignored;
            bool isAnySlow = false;
            for (tcp::endpoint endpoint : endpoints) {
                if (endpoints.size() > 1) {
                    timer.expires_after(patience);
                    timer.async_wait([this, &line](boost::system::error_code ended) {
                        if (Clock::now() >= timer.expiry()) line.close(ended);
                    });
                }
                co_await line.async_connect(endpoint, asio::redirect_error(use_awaitable, error));
                timer.expires_at(Clock::time_point::max());  // Cancel would not stop a handler that is about to run
                if (!error && line.is_open()) co_return;
                if (isDropped) throw boost::system::system_error(asio::error::operation_aborted);
                isAnySlow |= !error || error == asio::error::operation_aborted;
                line.close(ignored);
            }
            if (!isAnySlow) throw boost::system::system_error(error);
        }
    }

    asio::awaitable<void> ReadAll() {
        std::array<char, 65536> part;
        for (std::string text;;) {
            size_t size = co_await socket.async_read_some(asio::buffer(part), use_awaitable);
            if (socket.got_text()) text.append(part.data(), size);
            if (!socket.is_message_done()) continue;
            if (socket.got_text()) Deliver(std::exchange(text, {}));
            while (IsFull()) {
                pause.expires_after(10ms);
                co_await pause.async_wait(use_awaitable);
            }
        }
    }

    asio::awaitable<void> WriteAll() {
        while (!outgoing.empty()) {
            co_await socket.async_write(asio::buffer(outgoing.front()), use_awaitable);
            outgoing.pop_front();
        }
    }

    // Sends pongs that nobody has asked for, since they need no answer.
    asio::awaitable<void> KeepAlive() {
        while (true) {
            timer.expires_after(KeepAliveInterval);
            co_await timer.async_wait(use_awaitable);
            co_await socket.async_pong({}, use_awaitable);
        }
    }
};

WebSocket::WebSocket(std::string_view address) {
    auto uri = Uri::Parse(address);
    if (!uri || (uri->scheme != "ws" && uri->scheme != "wss") || uri->host.empty()) {
        throw Error("Not the address of a web socket: " + std::string(ForLog(address)));
    }
    if (uri->scheme == "ws") {
        connection_ = std::make_shared<ConnectionOver<Line>>();
    } else {
        asio::ssl::context sslContext(asio::ssl::context::tls_client);
        sslContext.set_default_verify_paths();
        sslContext.set_verify_mode(asio::ssl::verify_peer);
        connection_ = std::make_shared<ConnectionOver<SecureLine>>(sslContext);
    }
    connection_->uri = *uri;
    connection_->uri.host = uri->AsciiHost();
}

WebSocket::~WebSocket() {
    asio::post(connection_->context, [connection = connection_.get()] { connection->Drop(); });
}

void WebSocket::SetHeader(std::string_view name, std::string_view value) { Web::SetHeader(connection_->headers, name, value); }

Task<> WebSocket::AwaitOpening(std::shared_ptr<Connection> connection, CancellationToken token) {
    co_await Frame::Until([connection] { return connection->state != State::Connecting; }, token);
    if (connection->refusal) std::rethrow_exception(connection->refusal);
}
Task<> WebSocket::Open(CancellationToken token) {
    connection_->Start();
    std::thread([connection = connection_] { connection->context.run(); }).detach();
    return AwaitOpening(connection_, token);
}

WebSocket::State WebSocket::GetState() const { return connection_->state; }

std::optional<std::string> WebSocket::TakeText() { return connection_->Take(); }

void WebSocket::Send(std::string text) {
    if (GetState() != State::Open) return;
    asio::post(connection_->context, [connection = connection_.get(), text = std::move(text)]() mutable {
        connection->outgoing.push_back(std::move(text));
        if (connection->outgoing.size() == 1) connection->Write();
    });
}

}  // namespace Vantrel::Web
