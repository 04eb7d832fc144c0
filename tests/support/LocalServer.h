// A web server on this machine, in the test's own process. It logs every request and answers as told: late, wrongly, or
// not at all. Its code for HTTP is not the client's, so both cannot be wrong in the same way. Several may run at once.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Vantrel::Testing {

struct Part {
    std::string name, fileName, contentType, body;
};

// Parses a query string and decodes its names and values.
std::map<std::string, std::string> ReadQueries(std::string_view text);

struct Request {
    std::string method, target;                           // the target is as the client wrote it
    std::string path;                                     // the target up to the "?", not decoded
    std::map<std::string, std::string> queries, headers;  // header names in lower case
    std::string body;
    std::vector<Part> parts;  // of a multipart body

    std::string Line() const { return method + " " + target; }
    std::string Header(const std::string& lowerName) const {
        auto header = headers.find(lowerName);
        return header == headers.end() ? "" : header->second;
    }
};

struct Answer {
    int status = 200;
    std::string body;
    std::map<std::string, std::string> headers;
    int breakOffAfter = -1;  // after this many bytes of the body, closes the connection
    int stopAfter = -1;      // after this many bytes of the body, sends nothing more
    bool close = false;      // closes the connection without an answer
    std::function<void(int socket)> takeOver = nullptr;  // speaks another protocol on this connection until it returns
};

// Listens from now on: clients wait until a server takes over the port. 0 picks a free one. Throws if the port is in use.
class Port {
public:
    Port(int number = 0);
    Port(Port&& other) noexcept : socket_(std::exchange(other.socket_, -1)) {}
    ~Port();

    int Number() const;
    int Release() { return std::exchange(socket_, -1); }

private:
    int socket_;
};

class LocalServer {
public:
    enum class Door { Open, Closed };
    explicit LocalServer(Port port = 0, Door door = Door::Open);
    ~LocalServer();

    // Begins to accept connections, including those that already wait. Only needed after Door::Closed.
    void Open();

    const std::string& Address() const { return address_; }  // "http://127.0.0.1:PORT"

    // Sets the header "Vantrel-Version" of all answers; if empty, they have none.
    void SetVersion(std::string version);

    // Answers requests for all paths without an answer of their own (see below). Runs on the server's threads.
    using Handler = std::function<Answer(const Request&)>;
    void SetHandler(Handler handler);
    void Serve(const std::string& path, Answer answer);
    // Answers only the next requests for a path, as many as `times` says.
    void ServeNext(const std::string& path, Answer answer, int times = 1);

    // Holds back the answers for a path until it is released.
    void Hold(const std::string& path);
    void Release(const std::string& path);
    int Held() const;    // clients that wait for a held answer
    int HungUp() const;  // clients that have disconnected while they waited

    std::vector<Request> Requests() const;  // in order of arrival
    std::vector<std::string> TakeLines();   // each "METHOD target" since the last call
    void StopLogging();                     // for a server that runs for days

protected:
    // Ends all connections. A subclass whose handler uses its members calls this in its destructor.
    void Stop();

private:
    struct Core;
    std::unique_ptr<Core> core_;
    std::string address_;
};

}  // namespace Vantrel::Testing
