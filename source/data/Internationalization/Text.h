// The program's own texts. texts/ holds them; each of its files gives a header of this kind:
//
//     #include "I18n/Routes.h"
//     I18n::Routes.JumpToPage.Jump            binds a label: it changes in place with the language
//     I18n::Web.ServerHttpError(message)      a text with gaps takes what fills them; follows them and the language
//     I18n::Common.On.Value()                 the words of the moment
//
// A text also stands for its words where a popup or a computed value wants some.
#pragma once
#include <concepts>
#include <cstdint>
#include <vector>

#include "Reactivity/Dep.h"

namespace Vantrel::I18n {

// Where a text stands in the catalogue.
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

// Groups of these shapes are of these types, wherever they stand in the catalogue.
struct TitledI18n {
    PlainText Title;
};
struct DescribedI18n {
    PlainText Title, Description;
};
// What shows while something is done, and when it fails; the gap takes what was asked for.
struct TaskI18n {
    PlainText Loading;
    FormatText<1> Error;
};

}  // namespace Vantrel::I18n
