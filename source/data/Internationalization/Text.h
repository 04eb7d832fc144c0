// The program's own texts, which are written in texts/. Each file there becomes a header:
//
//     #include "I18n/Routes.h"
//     I18n::Routes.JumpToPage.Jump            a label bound to it changes in place with the language
//     I18n::Web.ServerHttpError(message)      a text with gaps takes their values, and follows these and the language
//     I18n::Common.On.Value()                 the current words
//
// A text can also be passed directly to a popup or a computed value.
#pragma once
#include <concepts>
#include <cstdint>
#include <vector>

#include "Reactivity/Dep.h"

namespace Vantrel::I18n {

// A text's position in the catalogue.
class TextNumber {
public:
    constexpr TextNumber(uint16_t number) : number_(number) {}

    // The one cell that holds the text as long as the program runs. Translations set it.
    const Vantrel::Ref<String>& Ref() const;
    String Value() const { return Ref().Value(); }

protected:
    Dep<String> Fill(std::vector<Dep<String>> values) const;

private:
    uint16_t number_;
};

class PlainText : public TextNumber {
public:
    using Type = String;
    using TextNumber::TextNumber;
    operator Dep<String>() const { return Ref(); }
};

template <int Gaps> class FormatText : public TextNumber {
public:
    using TextNumber::TextNumber;
    template <std::convertible_to<Dep<String>>... Values> requires(sizeof...(Values) == Gaps)
    Dep<String> operator()(const Values&... values) const {
        return Fill({Dep<String>(values)...});
    }
};

// Each group of texts with exactly these members has one of these types, wherever it is in the catalogue.
struct TitledI18n {
    PlainText Title;
};
struct DescribedI18n {
    PlainText Title, Description;
};
// The texts that are shown while a task runs, and when it fails. The gap takes the name of what was requested.
struct TaskI18n {
    PlainText Loading;
    FormatText<1> Error;
};

}  // namespace Vantrel::I18n
