// One source of items: a server, a collection of the user, or a package file. Screens speak to it and to nothing else.
#pragma once
#include "Core/References.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "base/Cancellation.h"
#include "base/Workers.h"
#include "draw/Texture.h"
#include "files/Zip.h"

namespace Vantrel::Clients {

class ServerClient : public Owner {
public:
    // The title that the user or the source's own record gives, and the one that stands in for a blank one.
    ServerClient(String base, String fallback) : baseTitle(std::move(base)), fallbackTitle(std::move(fallback)) {}

    String baseTitle, fallbackTitle;
    String Title() const;

    // Which source this is; null for a package.
    virtual Shared<Core::VL> GetVL() const = 0;
    virtual bool IsCustomServer() const { return false; }

    // Fetch one file of an item. They show nothing; whoever calls them does. A source that serves no files leaves them out.
    virtual Task<Handle<Draw::Texture>> GetTexture2D(
        Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);
    virtual Task<std::shared_ptr<const Files::ZipReader>> GetZip(
        Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);
    virtual Task<Bytes> GetBinary(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);  // unpacked
    // Leaves the file in the repository, and gives a reference by its hash alone.
    virtual Task<Shared<Core::Vrl>> GetVrl(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);

    // A document, read and checked; large ones do not hold up a frame.
    template <class T> Task<Shared<T>> GetJson(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token) {
        Bytes bytes = co_await GetBinary(vrl, progress, token);
        auto document = co_await RunOnWorker([bytes] { return Validator::Validate(Json::Deserialize<T>(bytes)); });
        token.ThrowIfCancelled();
        co_return document;
    }
};

}  // namespace Vantrel::Clients
