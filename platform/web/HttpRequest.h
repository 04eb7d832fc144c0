// One request: build it, send it once, look once per frame whether it is done, read the answer. Copies are the same
// request; when the last one goes, it is aborted.
#pragma once
#include <any>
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
    // Addresses may be http or https, and fail here when they are no addresses. Redirects are followed, but for a POST.
    static HttpRequest Head(std::string_view url) { return HttpRequest(Transfer::Method::Head, url); }
    static HttpRequest Get(std::string_view url) { return HttpRequest(Transfer::Method::Get, url); }
    static HttpRequest Post(std::string_view url, std::string body, std::string_view contentType);
    static HttpRequest PostForm(std::string_view url, std::vector<FormSection> sections);
    // A file that is read like an answer: status 200 with its bytes, or 404. Addresses from outside never lead here.
    static HttpRequest ReadFile(std::string path);

    // Replaces an earlier value. Fails for one with control characters, which could pass for further headers.
    void SetHeader(std::string_view name, std::string_view value);
    // For the whole transfer; there is no limit otherwise.
    void SetTimeout(double seconds) { state_->transfer.timeout = seconds; }
    // Turns the body of a successful answer into something else, off the main thread.
    void SetDecoder(std::function<std::any(std::string_view)> decode) { state_->decode = std::move(decode); }

    void Send();
    void Abort() { Abort(*state_); }
    bool IsDone() const { return state_->done; }
    float Progress() const { return state_->transfer.progress; }

    // What follows may be asked once the request is done.
    enum class Result { Success, ConnectionError, HttpError, DecoderError };
    Result GetResult() const;
    int Status() const { return state_->transfer.status; }
    std::string ErrorText() const;
    String Header(const std::string& name) const;  // null when the answer has none; letter case does not count
    const Bytes& Body() const { return state_->body; }
    // What the decoder made, or its failure.
    template <class T> T Decoded() const {
        if (state_->decoderFailure) std::rethrow_exception(state_->decoderFailure);
        return std::any_cast<T>(state_->decoded);
    }

private:
    struct State {
        Transfer transfer;
        std::string file;
        std::function<std::any(std::string_view)> decode;
        Bytes body;
        std::any decoded;
        std::exception_ptr decoderFailure;
        bool started = false;  // with the network thread; for the main thread only
        std::atomic<bool> done = false;
    };
    // The threads at work hold the state alone, so this goes with the last copy of the request.
    struct Owner {
        std::shared_ptr<State> state = std::make_shared<State>();
        ~Owner();
    };
    HttpRequest() = default;
    HttpRequest(Transfer::Method method, std::string_view url);
    static void Abort(State& state);
    static void ReadInto(State& state);
    static void Finish(State& state);

    std::shared_ptr<Owner> owner_ = std::make_shared<Owner>();
    State* state_ = owner_->state.get();
};

// Whether the machine is connected to anything at all: asked when a server cannot be reached, to tell whose fault it is.
bool IsInternetReachable();
void SetInternetReachable(std::optional<bool> reachable);  // for tests; nothing asks the system again

}  // namespace Vantrel::Web
