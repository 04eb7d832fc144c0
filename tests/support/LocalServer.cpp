#include "support/LocalServer.h"

#include <poll.h>

#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <condition_variable>
#include <deque>
#include <list>
#include <mutex>
#include <set>
#include <thread>

#include "web/Uri.h"

namespace Vantrel::Testing {

namespace http = boost::beast::http;
using boost::asio::ip::tcp;

std::map<std::string, std::string> ReadQueries(std::string_view query) {
    std::string all(query);
    std::ranges::replace(all, '+', ' ');
    std::string_view text = all;
    std::map<std::string, std::string> queries;
    while (!text.empty()) {
        auto pair = text.substr(0, text.find('&'));
        text.remove_prefix(std::min(text.size(), pair.size() + 1));
        size_t equals = std::min(pair.find('='), pair.size());
        queries[Web::Unescape(pair.substr(0, equals))] = Web::Unescape(pair.substr(std::min(pair.size(), equals + 1)));
    }
    return queries;
}

struct LocalServer::Core {
    boost::asio::io_context context;
    tcp::acceptor acceptor{context};
    std::thread accepting;
    struct Connection {
        tcp::socket socket;
        std::thread thread = {};
        bool isOver = false;
    };
    std::list<Connection> connections;

    mutable std::mutex mutex;
    std::condition_variable released;
    bool stopping = false;
    std::string version = "1.1.5";
    Handler handler = [](const Request&) { return Answer{404, R"({"message":"Not found"})"}; };
    std::map<std::string, Answer> answers;
    std::map<std::string, std::deque<Answer>> nextAnswers;
    std::set<std::string> heldPaths;
    int waitingClients = 0, hungUpClients = 0;
    bool isLogging = true;
    std::vector<Request> log;
    size_t takenLines = 0;

    void Accept();
    void Serve(tcp::socket& socket);
    bool WaitForRelease(const std::string& path, tcp::socket& socket);
    void WaitForHangUp(tcp::socket& socket);
    Answer AnswerTo(const Request& request);
};

namespace {

// The value of a parameter such as name="files" in a header.
std::string Parameter(std::string_view header, std::string name) {
    size_t start = header.find(name + "=\"");
    if (start == header.npos) return "";
    start += name.size() + 2;
    return std::string(header.substr(start, header.find('"', start) - start));
}

std::vector<Part> ReadParts(std::string_view body, const std::string& contentType) {
    std::vector<Part> parts;
    size_t boundary = contentType.find("boundary=");
    if (boundary == contentType.npos) return parts;
    std::string mark = "--" + contentType.substr(boundary + 9);
    for (size_t start = body.find(mark); start != body.npos;) {
        start += mark.size() + 2;
        size_t end = body.find("\r\n" + mark, start), blank = body.find("\r\n\r\n", start);
        if (end == body.npos || blank == body.npos) break;
        auto head = body.substr(start, blank - start);
        Part part{
            Parameter(head, " name"), Parameter(head, "filename"), "", std::string(body.substr(blank + 4, end - blank - 4))};
        if (size_t type = head.find("Content-Type: "); type != head.npos) {
            part.contentType = head.substr(type + 14, head.find("\r\n", type) - type - 14);
        }
        parts.push_back(std::move(part));
        start = end + 2;
    }
    return parts;
}

Request Read(const http::request<http::string_body>& from) {
    Request request;
    request.method = std::string(from.method_string());
    request.target = std::string(from.target());
    size_t question = std::min(request.target.find('?'), request.target.size());
    request.path = request.target.substr(0, question);
    request.queries = ReadQueries(std::string_view(request.target).substr(std::min(request.target.size(), question + 1)));
    for (auto& field : from) {
        std::string name(field.name_string());
        for (char& c : name) c = static_cast<char>(std::tolower(c));
        request.headers[name] = std::string(field.value());
    }
    request.body = from.body();
    request.parts = ReadParts(request.body, request.Header("content-type"));
    return request;
}

bool IsUnchanged(const Request& request, const Answer& answer) {
    auto matches = [&](const char* asked, const char* given) {
        auto header = answer.headers.find(given);
        return header != answer.headers.end() && request.Header(asked) == header->second;
    };
    return answer.status == 200 && (matches("if-none-match", "ETag") || matches("if-modified-since", "Last-Modified"));
}

bool HasHungUp(tcp::socket& socket) {
    pollfd waiting{socket.native_handle(), POLLRDHUP, 0};
    return poll(&waiting, 1, 0) > 0;
}

}  // namespace

void LocalServer::Core::Accept() {
    while (true) {
        boost::system::error_code error;
        tcp::socket socket(context);
        acceptor.accept(socket, error);
        std::lock_guard lock(mutex);
        if (stopping || error) return;
        socket.set_option(tcp::no_delay(true));
        std::erase_if(connections, [](Connection& old) {
            if (old.isOver) old.thread.join();
            return old.isOver;
        });
        auto& connection = connections.emplace_back(std::move(socket));
        connection.thread = std::thread([this, &connection] {
            Serve(connection.socket);
            std::lock_guard lock(mutex);
            connection.socket.close();
            connection.isOver = true;
        });
    }
}

Answer LocalServer::Core::AnswerTo(const Request& request) {
    Handler current;
    {
        std::lock_guard lock(mutex);
        if (auto queue = nextAnswers.find(request.path); queue != nextAnswers.end() && !queue->second.empty()) {
            Answer answer = std::move(queue->second.front());
            queue->second.pop_front();
            return answer;
        }
        if (auto answer = answers.find(request.path); answer != answers.end()) return answer->second;
        current = handler;
    }
    try {
        return current(request);
    } catch (const std::exception& error) {  // a request that makes no sense
        std::string why = error.what();
        for (char& c : why) c = c == '"' || c == '\\' ? '\'' : c;
        return {400, "{\"message\":\"" + why + "\"}"};
    }
}

// Returns false if the client disconnects first, or the server stops.
bool LocalServer::Core::WaitForRelease(const std::string& path, tcp::socket& socket) {
    std::unique_lock lock(mutex);
    if (!heldPaths.contains(path)) return true;
    ++waitingClients;
    while (!stopping && heldPaths.contains(path)) {
        if (HasHungUp(socket)) {
            --waitingClients;
            ++hungUpClients;
            return false;
        }
        released.wait_for(lock, std::chrono::milliseconds(2));
    }
    --waitingClients;
    return !stopping;
}

void LocalServer::Core::WaitForHangUp(tcp::socket& socket) {
    std::unique_lock lock(mutex);
    while (!stopping && !HasHungUp(socket)) released.wait_for(lock, std::chrono::milliseconds(2));
}

void LocalServer::Core::Serve(tcp::socket& socket) {
    boost::beast::flat_buffer buffer;
    boost::system::error_code error;
    while (true) {
        http::request_parser<http::string_body> parser;
        parser.body_limit(size_t(1) << 30);
        http::read(socket, buffer, parser, error);
        if (error) return;
        Request request = Read(parser.get());
        std::string versionNow;
        {
            std::lock_guard lock(mutex);
            if (isLogging) log.push_back(request);
            versionNow = version;
        }
        if (!WaitForRelease(request.path, socket)) return;
        Answer answer = AnswerTo(request);
        if (answer.close) return;

        http::response<http::string_body> response;
        response.version(11);
        for (auto& [name, value] : answer.headers) response.set(name, value);
        if (!versionNow.empty() && !answer.headers.contains("Vantrel-Version")) response.set("Vantrel-Version", versionNow);
        if (IsUnchanged(request, answer)) {
            response.result(304);
        } else {
            response.result(static_cast<unsigned>(answer.status));
            if (!answer.takeOver) response.content_length(answer.body.size());
            if (request.method != "HEAD") response.body() = answer.body;
        }
        int sent = std::max(answer.breakOffAfter, answer.stopAfter);
        if (sent >= 0) response.body().resize(static_cast<size_t>(sent));
        http::write(socket, response, error);
        if (answer.takeOver) return answer.takeOver(socket.native_handle());
        if (answer.stopAfter >= 0) return WaitForHangUp(socket);
        if (error || answer.breakOffAfter >= 0) return;
    }
}

Port::Port(int number) {
    boost::asio::io_context context;
    tcp::endpoint place(boost::asio::ip::address_v4::loopback(), static_cast<unsigned short>(number));
    socket_ = tcp::acceptor(context, place).release();
}
Port::~Port() {
    if (socket_ >= 0) close(socket_);
}
int Port::Number() const {
    sockaddr_in place{};
    socklen_t size = sizeof place;
    getsockname(socket_, reinterpret_cast<sockaddr*>(&place), &size);
    return ntohs(place.sin_port);
}

LocalServer::LocalServer(Port port, Door door)
    : core_(std::make_unique<Core>()), address_("http://127.0.0.1:" + std::to_string(port.Number())) {
    core_->acceptor.assign(tcp::v4(), port.Release());
    if (door == Door::Open) Open();
}
void LocalServer::Open() {
    core_->accepting = std::thread([core = core_.get()] { core->Accept(); });
}

LocalServer::~LocalServer() { Stop(); }

void LocalServer::Stop() {
    {
        std::lock_guard lock(core_->mutex);
        if (std::exchange(core_->stopping, true)) return;
        // Wakes the threads that wait for a next request. They can still send answers.
        for (auto& connection : core_->connections) {
            if (!connection.isOver) shutdown(connection.socket.native_handle(), SHUT_RD);
        }
    }
    core_->released.notify_all();
    // Closing the socket would not wake the thread that accepts connections, but a last connection does.
    boost::system::error_code error;
    tcp::socket(core_->context).connect(core_->acceptor.local_endpoint(), error);
    if (core_->accepting.joinable()) core_->accepting.join();
    for (auto& connection : core_->connections) connection.thread.join();
}

void LocalServer::SetVersion(std::string version) {
    std::lock_guard lock(core_->mutex);
    core_->version = std::move(version);
}
void LocalServer::SetHandler(Handler handler) {
    std::lock_guard lock(core_->mutex);
    core_->handler = std::move(handler);
}
void LocalServer::Serve(const std::string& path, Answer answer) {
    std::lock_guard lock(core_->mutex);
    core_->answers[path] = std::move(answer);
}
void LocalServer::ServeNext(const std::string& path, Answer answer, int times) {
    std::lock_guard lock(core_->mutex);
    core_->nextAnswers[path].insert(core_->nextAnswers[path].end(), static_cast<size_t>(times), answer);
}

void LocalServer::Hold(const std::string& path) {
    std::lock_guard lock(core_->mutex);
    core_->heldPaths.insert(path);
}
void LocalServer::Release(const std::string& path) {
    std::lock_guard lock(core_->mutex);
    core_->heldPaths.erase(path);
    core_->released.notify_all();
}
int LocalServer::Held() const {
    std::lock_guard lock(core_->mutex);
    return core_->waitingClients;
}
int LocalServer::HungUp() const {
    std::lock_guard lock(core_->mutex);
    return core_->hungUpClients;
}

std::vector<Request> LocalServer::Requests() const {
    std::lock_guard lock(core_->mutex);
    return core_->log;
}
void LocalServer::StopLogging() {
    std::lock_guard lock(core_->mutex);
    core_->isLogging = false;
}
std::vector<std::string> LocalServer::TakeLines() {
    std::lock_guard lock(core_->mutex);
    std::vector<std::string> lines;
    for (; core_->takenLines < core_->log.size(); ++core_->takenLines) lines.push_back(core_->log[core_->takenLines].Line());
    return lines;
}

}  // namespace Vantrel::Testing
