#include "web/HttpRequest.h"

#include <boost/beast/http/status.hpp>
#include <fstream>

#include "base/Workers.h"
#include "web/Uri.h"

namespace Vantrel::Web {

HttpRequest::HttpRequest(Transfer::Method method, std::string_view url) {
    auto uri = Uri::Parse(url);
    if (!uri || (uri->scheme != "http" && uri->scheme != "https") || uri->host.empty()) {
        throw Error("Not a web address: " + std::string(ForLog(url)));
    }
    uri->host = uri->AsciiHost();
    uri->fragment.clear();
    state_->transfer.method = method;
    state_->transfer.url = uri->Text();
}

HttpRequest HttpRequest::Post(std::string_view url, std::string body, std::string_view contentType) {
    HttpRequest request(Transfer::Method::Post, url);
    request.state_->transfer.body = std::move(body);
    request.SetHeader("Content-Type", contentType);
    return request;
}

HttpRequest HttpRequest::PostForm(std::string_view url, std::vector<FormSection> sections) {
    HttpRequest request(Transfer::Method::Post, url);
    request.state_->transfer.form = std::move(sections);
    return request;
}

HttpRequest HttpRequest::GetInto(std::string_view url, std::shared_ptr<Files::Sink> sink) {
    HttpRequest request = Get(url);
    request.state_->transfer.sink = std::move(sink);
    return request;
}

std::string HttpRequest::Address() const {
    Uri uri = Uri::Parse(state_->transfer.url).value();
    uri.userInfo.clear();
    uri.query.clear();
    return uri.Text();
}

void HttpRequest::Send() {
    auto state = owner_->state;
    // Closing a file can take a while: it must not hold up the other transfers.
    state->transfer.finish = [state] {
        if (state->transfer.sink) Workers::Start([state] { Finish(*state); });
        else Finish(*state);
    };
    state->started = true;
    StartTransfer({state, &state->transfer});
}

void HttpRequest::Finish(State& state) {
    Transfer& transfer = state.transfer;
    state.body = std::move(transfer.answer);
    try {
        if (transfer.sink && transfer.error.empty() && transfer.status / 100 == 2) transfer.sink->Close();
    } catch (...) {
        transfer.failure = std::current_exception();
    }
    transfer.sink = nullptr;
    transfer.progress = 1;
    state.done = true;
}

HttpRequest::StateOwner::~StateOwner() { Abort(*state); }

void HttpRequest::Abort(State& state) {
    if (state.done) return;
    state.transfer.aborted = true;
    if (state.started) AbortTransfers();
}

HttpRequest::Result HttpRequest::GetResult() const {
    if (Failure()) return Result::Failure;
    if (!state_->transfer.error.empty()) return Result::ConnectionError;
    // A redirect that was not followed is an error: what was asked for has not come, and a form has not been accepted.
    bool isUnfollowed = Status() / 100 == 3 && Status() != 304;
    return Status() >= 400 || isUnfollowed ? Result::HttpError : Result::Success;
}

// Some servers send only a number, which players may not understand.
static std::string WithWords(const std::string& statusLine, int status) {
    namespace http = boost::beast::http;
    auto known = http::int_to_status(static_cast<unsigned>(status));
    bool hasWords = !statusLine.ends_with(" " + std::to_string(status));
    return hasWords || known == http::status::unknown ? statusLine : statusLine + " " + std::string(http::obsolete_reason(known));
}

std::string HttpRequest::ErrorText() const {
    return state_->transfer.error.empty() ? WithWords(state_->transfer.statusLine, Status()) : state_->transfer.error;
}

String HttpRequest::Header(const std::string& name) const {
    auto header = state_->transfer.answerHeaders.find(name);
    return header == state_->transfer.answerHeaders.end() ? String() : String(header->second);
}

static std::optional<bool> replacedReachability;

void SetInternetReachable(std::optional<bool> reachable) { replacedReachability = reachable; }

bool IsInternetReachable() {
    if (replacedReachability) return *replacedReachability;
    // Looks for a default route that does not lead back to this machine.
    std::string line, interface, destination;
    for (std::ifstream routes("/proc/net/route"); std::getline(routes, line);) {
        if (std::istringstream(line) >> interface >> destination && destination == "00000000" && interface != "lo") return true;
    }
    for (std::ifstream routes("/proc/net/ipv6_route"); std::getline(routes, line);) {
        if (line.starts_with(std::string(32, '0') + " 00 ") && !line.ends_with(" lo")) return true;
    }
    return false;
}

}  // namespace Vantrel::Web
