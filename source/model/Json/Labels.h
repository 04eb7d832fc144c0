// The labels of an enumeration's members, for players to choose from. They come from the catalogue of texts, which lies
// above the data model and implements this interface.
#pragma once
#include <string_view>

#include "Reactivity/Dep.h"
#include "base/String.h"

namespace Vantrel::Json {

class Labels {
public:
    // The text at a path of the catalogue, such as "Common.UI.Ease.Linear". It changes in place with the language.
    virtual Dep<String> At(std::string_view path) const = 0;

    static inline const Labels* catalogue = nullptr;

protected:
    ~Labels() = default;
};

}  // namespace Vantrel::Json
