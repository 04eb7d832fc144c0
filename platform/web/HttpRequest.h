// One request: build it, send it once, check once per frame whether it is done, read the answer. Copies are the same
// request; when the last one is destroyed, the request is aborted.
#pragma once
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Values.h"
#include "web/Transfer.h"

namespace Vantrel::Web {

class HttpRequest {
public:
    // Fails unless the address is a valid http or https one. Redirects are followed, except for a POST.
    static HttpRequest Head(std::string_view url) { return HttpRequest(Transfer::Method::Head, url); }
    static HttpRequest Get(std::string_view url) { return HttpRequest(Transfer::Method::Get, url); }
    static HttpRequest Post(std::string_view url, std::string body, std::string_view contentType);
    static HttpRequest PostForm(std::string_view url, std::vector<FormSection> sections);
    // For large files: a successful answer goes piece by piece into the sink, which is closed when the request is done.
    static HttpRequest GetInto(std::string_view url, std::shared_ptr<Files::Sink> sink);

    // Replaces an earlier value. Fails for control characters, which could pass for further headers.
    void SetHeader(std::string_view name, std::string_view value) { Web::SetHeader(state_->transfer.headers, name, value); }
    // Limits the whole transfer, which has no limit by default.
    void SetTimeout(double seconds) { state_->transfer.timeout = seconds; }
    // How long an answer that has begun may stall; a minute by default.
    void SetPatience(double seconds) { state_->transfer.patience = seconds; }

    // For logs: without the parts that may hold a secret, which are a password and the query.
    std::string Address() const;

    void Send();
    void Abort() { Abort(*state_); }
    bool IsDone() const { return state_->done; }
    float Progress() const { return state_->transfer.progress; }

    // What follows is valid only once the request is done.
    enum class Result { Success, ConnectionError, HttpError, Failure };
    Result GetResult() const;
    // What went wrong on this side: a full disk, for example.
    const std::exception_ptr& Failure() const { return state_->transfer.failure; }
    int Status() const { return state_->transfer.status; }
    std::string ErrorText() const;
    String Header(const std::string& name) const;  // null when the answer has none; letter case does not count
    const Bytes& Body() const { return state_->body; }

private:
    struct State {
        Transfer transfer;
        Bytes body;
        bool started = false;  // handed to the network thread; for the main thread only
        std::atomic<bool> done = false;
    };
    // Other threads hold only the state, so this is destroyed with the last copy of the request.
    struct StateOwner {
        std::shared_ptr<State> state = std::make_shared<State>();
        ~StateOwner();
    };
    HttpRequest() = default;
    HttpRequest(Transfer::Method method, std::string_view url);
    static void Abort(State& state);
    static void Finish(State& state);

    std::shared_ptr<StateOwner> owner_ = std::make_shared<StateOwner>();
    State* state_ = owner_->state.get();
};

// Whether the machine is connected to anything at all: asked when a server cannot be reached, to tell whose fault it is.
bool IsInternetReachable();
void SetInternetReachable(std::optional<bool> reachable);  // for tests; without a value, the system is asked again

}  // namespace Vantrel::Web
