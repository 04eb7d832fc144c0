#include "Transformers/KvxTransformer.h"

#include "Clients/CustomServerClient.h"
#include "Resources/Repository.h"

namespace Vantrel::Transformers {

// A server as the client means that the files can be fetched there again, also those of the items within this one.
Task<Transformer::Original> KvxTransformer::FindOriginal(Item item, Client client) {
    bool isLeftToServer = mode_ == KvxTransformMode::Standard && !item->Source().IsNullOrEmpty();
    if (isLeftToServer) client = New<Clients::CustomServerClient>(nullptr, item->Source());
    co_return Original{item, client};
}

Task<Shared<Core::Vrl>> KvxTransformer::CopyFile(const Clients::Resource* resource, Item item, Client client) {
    if (mode_ == KvxTransformMode::SourceOnly) co_return nullptr;
    if (mode_ == KvxTransformMode::Standard && client->IsCustomServer()) {
        bool isChartOrEngine = resource == &Clients::Resources::LevelData || item->GetType() == Core::ItemType::Engine;
        bool isPlayed = IsRecordedPlay(*root.item) && isChartOrEngine;
        if (!isPlayed || !AppData::Repository::Has(Core::Vrl::GetHash(resource->In(*item)))) co_return nullptr;
        client = root.client;
    }
    auto vrl = co_await GetFile(resource, item, client);
    if (!vrl) co_return nullptr;
    co_return co_await Clients::KvxWriter::WriteResource(writer_, vrl->hash, config.progress, config.token);
}

}  // namespace Vantrel::Transformers
