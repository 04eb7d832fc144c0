// Texts as servers send them. All players can read the same document in their own language, since a text may refer to the
// program's own texts, and contain times as numbers:
//
//     Any words                             shown as they stand
//     #LEVEL                                the text Texts.#LEVEL
//     #SURROUND_BRACKETS:#LEVEL             the text after the colon fills the gap of the one before it: [Level]
//     #LEVEL:2                              or follows it, if that has no gap: Level2
//     ##:#LEVEL                             the rest, unchanged: #LEVEL
//     ##TIME_FULL:1700000000000             a time, in milliseconds since 1970, in the device's format
//     ##TIME_RELATIVE:1700000000000         how long ago that was, or how soon it will be
//     ##LOCALIZE:{"en":"A","ja":"B"}        the words in the player's language
#pragma once
#include "Reactivity/Dep.h"

namespace Vantrel::I18n {

// Changes whenever the language has changed and all texts are set: for values that are computed from many texts.
const Dep<int>& Update();
void NotifyUpdate();

// What a server's text shows: as a value that follows everything it depends on, and as the current words.
Dep<String> Text(const String& text);
String TextValue(const String& text);

// The same for a text of several lines, each of which is read as a text of its own. It follows only the language.
Dep<String> MultilineText(const String& text);
String MultilineTextValue(const String& text);

}  // namespace Vantrel::I18n
