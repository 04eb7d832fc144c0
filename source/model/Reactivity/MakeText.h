// The text of something that opens later, such as a popup. It is given as a text, or as a function that makes one:
//
//     ShowConfirmation(router, Texts.Leave)
//     ShowError(router, [name] { return Texts.Missing(name); }, ...)
//
// The function runs when the popup opens. So its text ends with the popup, and follows the language until then.
#pragma once
#include <functional>

#include "Reactivity/Dep.h"

namespace Vantrel {

class MakeText {
public:
    MakeText() = default;
    MakeText(std::nullptr_t) {}
    template <std::convertible_to<Dep<String>> Words> requires(!std::same_as<Words, std::nullptr_t>)
    MakeText(Words words) : make_([text = Dep<String>(std::move(words))] { return text; }) {}
    template <std::invocable Make> requires std::convertible_to<std::invoke_result_t<Make&>, Dep<String>>
    MakeText(Make make) : make_(std::move(make)) {}

    explicit operator bool() const { return bool(make_); }
    Dep<String> operator()() const { return make_(); }

private:
    std::function<Dep<String>()> make_;
};

}  // namespace Vantrel
