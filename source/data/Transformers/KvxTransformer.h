// Copies items into a package file, in one of three ways. The copies refer to the files in the package; their documents are
// written afterwards (Packages.h).
#pragma once
#include "Clients/Kvx/KvxWriter.h"
#include "Json/Enumeration.h"
#include "Transformers/Transformer.h"

namespace Vantrel::Transformers {

// Standard: items from a server are packed without files, which can be fetched there again. Only a recorded play takes its
// chart and its engine along. SourceOnly: packs only items from a server, so no files at all. Full: packs every file.
ENUMERATION_WITH_TEXTS(KvxTransformMode, "Routes.ExportKvxConfiguration.Mode.Options", Standard, SourceOnly, Full);

class KvxTransformer final : public Transformer {
public:
    KvxTransformer(std::shared_ptr<Clients::KvxWriter> writer, KvxTransformMode mode, Web::RequestConfig config)
        : Transformer(std::move(config)), writer_(std::move(writer)), mode_(mode) {}

private:
    Task<Original> FindOriginal(Item item, Client client) override;
    Task<Shared<Core::Vrl>> CopyFile(const Clients::Resource* resource, Item item, Client client) override;

    std::shared_ptr<Clients::KvxWriter> writer_;
    KvxTransformMode mode_;
};

}  // namespace Vantrel::Transformers
