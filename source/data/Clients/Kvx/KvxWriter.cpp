#include "Clients/Kvx/KvxWriter.h"

#include "Extensions/StreamExtensions.h"
#include "Resources/Repository.h"

namespace Vantrel::Clients {

Task<Shared<Core::Vrl>> KvxWriter::WriteResource(
    std::shared_ptr<KvxWriter> writer, String hash, Ref<float> progress, CancellationToken token) {
    Core::Vrl vrl{hash, Join("/vantrel/repository/", hash)};
    if (!writer->written_.contains(vrl.url)) {
        auto file = Files::OpenFile(AppData::Repository::GetPath(hash).ToStd());
        // The copy may go on for a moment after its caller has gone, and needs the archive until then.
        std::shared_ptr<Files::Sink> entry(
            writer->archive_.Add(EntryNameOf(vrl.url)).release(), [writer](Files::Sink* sink) { delete sink; });
        co_await Extensions::CopyAllTo(std::move(file), std::move(entry), progress, token);
        writer->written_.insert(vrl.url);
    }
    co_return vrl;
}

}  // namespace Vantrel::Clients
