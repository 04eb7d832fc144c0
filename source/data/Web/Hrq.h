// Every request that the program sends goes through here: building it, sending it with the check of the server's version,
// and reading the answer.
//
//     auto hrq = Hrq::WithHeader(Hrq::Get(address), "Vantrel-Session", session);
//     co_await Hrq::Send(hrq, token);
//     auto info = Hrq::Json<ServerInfo>(hrq);
#pragma once
#include "Json/Json.h"
#include "Json/Validator.h"
#include "Web/NetworkErrors.h"
#include "base/Cancellation.h"
#include "base/Task.h"
#include "web/HttpRequest.h"

namespace Vantrel::Web::Hrq {

// These throw if the address is invalid.
HttpRequest Head(const String& url);
HttpRequest Get(const String& url);
HttpRequest PostForm(const String& url, std::vector<FormSection> sections);
HttpRequest PostRawJson(const String& url, std::string json);
template <class T> HttpRequest Post(const String& url, const T& record) {
    return PostRawJson(url, Vantrel::Json::Serialize(record));
}

// Leaves the request as it is when the value is null or empty.
HttpRequest WithHeader(HttpRequest hrq, const char* name, const String& value);

// Ends when a successful answer has arrived from a server of our version. Fails with a network error (NetworkErrors.h), with
// a local error, such as a full disk, or as cancelled. Progress is reported once per frame, from 0 to 1.
using Progress = std::function<void(float)>;
Task<> Send(HttpRequest hrq, Progress progress, CancellationToken token);
inline Task<> Send(HttpRequest hrq, CancellationToken token) { return Send(std::move(hrq), nullptr, std::move(token)); }

// These read the answer to a request that has succeeded.
inline const Vantrel::Bytes& Bytes(const HttpRequest& hrq) { return hrq.Body(); }
inline String Text(const HttpRequest& hrq) { return *hrq.Body(); }
// The body, unpacked if it came compressed: nobody asks for that, but a cache may keep what it got for somebody who did.
Vantrel::Bytes Document(const HttpRequest& hrq);
// `kind` is the ItemType, for answers that do not say which kind of items they hold.
template <class T> auto Json(const HttpRequest& hrq, auto... kind) {
    try {
        return Validator::Validate(Vantrel::Json::Deserialize<T>(Document(hrq), kind...));
    } catch (Error& error) {
        error.subject = hrq.Address();
        throw;
    }
}

}  // namespace Vantrel::Web::Hrq
