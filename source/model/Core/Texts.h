// The texts that the data model asks for. Declared here, since they lie on a higher floor; Internationalization defines them.
#pragma once
#include <string_view>

#include "Reactivity/Dep.h"
#include "base/String.h"

namespace Vantrel::I18n {

// The text at a path of the catalogue, such as "Common.UI.Ease.Linear". It changes in place with the language.
Dep<String> TextAt(std::string_view path);

// What players read for a text that a server sent, in the language of the moment.
String TextValue(const String& text);

}  // namespace Vantrel::I18n
