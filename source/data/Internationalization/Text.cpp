#include "Internationalization/Text.h"

#include "Core/Product.h"
#include "Internationalization/Catalogue.h"
#include "Json/Labels.h"
#include "Reactivity/ReactivityUtils.h"
#include "text/Directions.h"

namespace Vantrel::I18n {

String PutInAddresses(std::string_view words) {
    std::string text(words);
    for (auto& [slot, address] : {std::pair("<Website>", Product::Current().website),
            std::pair("<TranslationProject>", Product::Current().translationProject)}) {
        if (size_t place = text.find(slot); place != text.npos) text.replace(place, std::strlen(slot), address.View());
    }
    return text;
}

namespace {

const std::vector<Ref<String>>& Cells() {
    [[clang::no_destroy]] static const std::vector<Ref<String>> cells = [] {
        std::vector<Ref<String>> all;
        for (auto& row : Rows) all.emplace_back(PutInAddresses(row.words));
        return all;
    }();
    return cells;
}

}  // namespace

const Vantrel::Ref<String>& TextNumber::Ref() const { return Cells()[number_]; }

Dep<String> TextNumber::Fill(std::vector<Dep<String>> values) const {
    Deps deps{Ref()};
    deps.insert(deps.end(), values.begin(), values.end());
    return Computed(deps, [text = *this, values = std::move(values)] {
        std::vector<FormatValue> current;
        String words = text.Value();
        for (auto& value : values) current.emplace_back(Text::Isolate(words, value.Get()));
        return Format(words, std::span<const FormatValue>(current));
    });
}

Ref<String> FindText(std::string_view path) {
    auto row = std::ranges::lower_bound(Rows, path, {}, &Row::path);
    return row != Rows.end() && row->path == path ? Cells()[row - Rows.begin()] : Ref<String>();
}

Dep<String> TextAt(std::string_view path) {
    Ref<String> text = FindText(path);
    if (text.IsAbsent()) throw Error("No text at " + std::string(path));
    return text;
}

static const struct : Json::Labels {
    Dep<String> At(std::string_view path) const override { return TextAt(path); }
} catalogue;
[[maybe_unused]] static const auto provided = Json::Labels::catalogue = &catalogue;

}  // namespace Vantrel::I18n
