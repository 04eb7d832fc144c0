// HTTP transfers as the network thread carries them. Everybody else uses HttpRequest.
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
// Replaces an earlier value. Fails for one with control characters, which could pass for further headers.
void SetHeader(Headers& headers, std::string_view name, std::string_view value);

// Written by whoever builds the request until it is started, and by the network thread until `finish` runs there; read by
// anybody afterwards. Only the atomic members are for both at once.
struct Transfer {
    enum class Method { Head, Get, Post };
    Method method = Method::Get;
    std::string url;
    Headers headers;
    Bytes body;
    std::vector<FormSection> form;
    double timeout = 0;  // in seconds; 0 for none
    // How long an answer that has begun may stand still. Before that, servers may think for as long as they like.
    double patience = 60;
    // Takes what a successful answer holds, on the network thread; it is not closed there. Such transfers are files: they
    // have connections of their own, so that nothing short ever waits for them.
    std::shared_ptr<Files::Sink> sink;

    std::atomic<float> progress = 0;  // 0 until the length is known
    std::atomic<bool> aborted = false;

    int status = 0;  // 0 when no answer came
    std::string statusLine;
    Headers answerHeaders;
    std::string answer;
    std::string error;           // empty when a whole answer came, of whatever status
    std::exception_ptr failure;  // what went wrong on this side while the answer came; there is an error then, too
    std::function<void()> finish;  // dropped after it has run
};

void StartTransfer(std::shared_ptr<Transfer> transfer);
// For one whose `aborted` has been set: it ends soon, and with an error.
void AbortTransfers();

}  // namespace Vantrel::Web
