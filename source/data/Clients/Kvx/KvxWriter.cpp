#include "Clients/Kvx/KvxWriter.h"

#include "Extensions/StreamExtensions.h"
#include "Resources/Repository.h"

namespace Vantrel::Clients {

Task<Shared<Core::Vrl>> KvxWriter::WriteResource(
    std::shared_ptr<KvxWriter> writer, String hash, Ref<float> progress, CancellationToken token) {
    Core::Vrl vrl{hash, Join("/vantrel/repository/", hash)};
    if (!writer->written_.contains(vrl.url)) {
        auto file = Files::OpenFile(AppData::Repository::GetPath(hash).ToStd());
        co_await Extensions::CopyAllTo(std::move(file), writer->archive_.Add(NameOf(vrl.url)), progress, token);
        writer->written_.insert(vrl.url);
    }
    co_return vrl;
}

}  // namespace Vantrel::Clients
