#include "Web/Hrq.h"

#include "Core/Product.h"
#include "Core/Server/ServerMessage.h"
#include "Values/SemVer.h"
#include "base/Frame.h"
#include "base/Limits.h"
#include "files/Gzip.h"

namespace Vantrel::Web::Hrq {

namespace {

[[noreturn]] void Fail(const HttpRequest& hrq) {
    switch (hrq.GetResult()) {
        case HttpRequest::Result::ConnectionError:
            if (!IsInternetReachable()) throw InternetConnectionException(hrq.ErrorText());
            throw ServerConnectionException(hrq.ErrorText());
        case HttpRequest::Result::HttpError: {
            auto reason = Vantrel::Json::DeserializeOrDefault<Core::Server::ServerMessage>(hrq.Body());
            bool hasReason = reason && !reason->message.IsNullOrEmpty();
            throw ServerHttpException(hasReason ? reason->message.ToStd() : hrq.ErrorText());
        }
        default: std::rethrow_exception(hrq.Failure());
    }
}

// Any text that differs from our own version's, and is not plainly a lower version, counts as newer.
void CheckVersion(const String& header) {
    const String& own = Product::Current().version;
    if (header.IsNullOrEmpty() || header == own) return;
    auto version = SemVer::TryParse(header);
    if (version && *version < SemVer::ParseOrZeros(own)) throw ServerVersionTooOldException(header);
    throw ServerVersionTooNewException(header);
}

// Adds the address to errors, for the log; the user does not see it.
void Check(const HttpRequest& hrq) {
    try {
        if (hrq.GetResult() != HttpRequest::Result::Success) Fail(hrq);
        CheckVersion(hrq.Header("Vantrel-Version"));
    } catch (Error& error) {
        error.subject = hrq.Address();
        throw;
    }
}

}  // namespace

HttpRequest Head(const String& url) { return HttpRequest::Head(url); }
HttpRequest Get(const String& url) { return HttpRequest::Get(url); }
HttpRequest PostForm(const String& url, std::vector<FormSection> sections) {
    return HttpRequest::PostForm(url, std::move(sections));
}
HttpRequest PostRawJson(const String& url, std::string json) {
    return HttpRequest::Post(url, std::move(json), "application/json;charset=UTF-8");
}

Vantrel::Bytes Document(const HttpRequest& hrq) {
    bool isCompressed = hrq.Body()->starts_with("\x1f\x8b");
    return isCompressed ? Vantrel::Bytes(Files::Gunzip(*hrq.Body(), Limits::UnpackedBytes.most)) : hrq.Body();
}

HttpRequest WithHeader(HttpRequest hrq, const char* name, const String& value) {
    if (!value.IsNullOrEmpty()) hrq.SetHeader(name, value);
    return hrq;
}

Task<> Send(HttpRequest hrq, Progress progress, CancellationToken token) {
    token.ThrowIfCancelled();
    hrq.Send();
    // Thousands of requests may wait at once, so each frame only polls them. An answer that is there at the first poll still
    // reports its progress.
    auto isDone = [hrq, progress] {
        bool isOver = hrq.IsDone();
        if (progress) progress(hrq.Progress());
        return isOver;
    };
    co_await Frame::Until(isDone, token);
    Check(hrq);
}

}  // namespace Vantrel::Web::Hrq
