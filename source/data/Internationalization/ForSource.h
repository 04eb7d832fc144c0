// Servers, collections and package files have a group of texts each. These groups have the same members, except for what
// only servers can do, so that shared code names a text once:
//
//     TaskI18n cover = I18n::ForSource(source, [](auto& texts) { return texts.Level.Cover; });
//     TaskI18n list = I18n::ForSource(source, kind, [](auto& texts) { return texts.List; });
#pragma once
#include "I18n/Clients.h"
#include "Internationalization/ForKind.h"

namespace Vantrel::I18n {

enum class Source { CustomServer, Collection, Kvx };

template <class Pick> auto ForSource(Source source, Pick pick) {
    switch (source) {
        case Source::CustomServer: return pick(Clients.CustomServer);
        case Source::Collection: return pick(Clients.Collection);
        case Source::Kvx: return pick(Clients.Kvx);
    }
    throw Error("Cannot get: source=" + std::to_string(static_cast<int>(source)));
}
template <class Pick> auto ForSource(Source source, Core::ItemType kind, Pick pick) {
    return ForSource(source, [&](auto& texts) { return ForKind(kind, texts, pick); });
}

}  // namespace Vantrel::I18n
