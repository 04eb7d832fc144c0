// HTTP transfers as the network threads run them. All other code uses HttpRequest.
#pragma once
#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Values.h"
#include "files/Stream.h"

namespace Vantrel::Web {

// One part of a form that is sent as multipart/form-data.
struct FormSection {
    std::string name;
    Bytes data;
    std::string fileName;  // empty for a plain value
};

struct IgnoreCase {
    bool operator()(const std::string& a, const std::string& b) const;
};
using Headers = std::map<std::string, std::string, IgnoreCase>;
// Replaces an earlier value. Fails for control characters, which could pass for further headers.
void SetHeader(Headers& headers, std::string_view name, std::string_view value);

// Until it is started, a transfer belongs to the code that builds the request, then to the network thread until
// `finish` runs there. After that, anyone may read it. Only the atomic members may be used by both sides at once.
struct Transfer {
    enum class Method { Head, Get, Post };
    Method method = Method::Get;
    std::string url;
    Headers headers;
    Bytes body;
    std::vector<FormSection> form;
    double timeout = 0;  // in seconds; 0 for none
    // How long an answer that has begun may stall, in seconds. Before it begins, the server may take as long as it likes.
    double patience = 60;
    // Receives the content of a successful answer, on the network thread, which does not close it. Transfers with a
    // sink are files: they have connections of their own, so that documents never wait for them.
    std::shared_ptr<Files::Sink> sink;

    std::atomic<float> progress = 0;  // 0 until the length is known
    std::atomic<bool> aborted = false;

    int status = 0;  // 0 when no answer came
    std::string statusLine;
    Headers answerHeaders;
    std::string answer;
    std::string error;           // empty when a whole answer came, of whatever status
    std::exception_ptr failure;  // what failed on this side; `error` is set, too, unless that was closing the sink
    std::function<void()> finish;  // released after it has run
};

void StartTransfer(std::shared_ptr<Transfer> transfer);
// Call this after setting `aborted` in a transfer, which then soon ends with an error.
void AbortTransfers();

}  // namespace Vantrel::Web
