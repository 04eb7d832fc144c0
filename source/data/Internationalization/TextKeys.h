// Texts as servers send them. One document can be shown in the language of each player, since a text may name the program's
// own ones, and give times as numbers:
//
//     Any words                             shown as they stand
//     #LEVEL                                the text Texts.#LEVEL
//     #SURROUND_BRACKETS:#LEVEL             the text after the colon fills the gap of the one before it: [Level]
//     #LEVEL:2                              and follows it where there is no gap: Level2
//     ##:#LEVEL                             what follows, as it stands: #LEVEL
//     ##TIME_FULL:1700000000000             a time, in milliseconds since 1970, as people write it here
//     ##TIME_RELATIVE:1700000000000         how long ago that was, or how soon it will be
//     ##LOCALIZE:{"en":"A","ja":"B"}        the words in the player's language
#pragma once
#include "Reactivity/Dep.h"

namespace Vantrel::I18n {

// Changes after each change of language, when all texts are in place: for values that are made of many texts.
const Dep<int>& Update();
void NotifyUpdate();

// What a server's text shows, and all that it may change with; and the words of the moment.
Dep<String> Text(const String& text);
String TextValue(const String& text);

// The same for a text whose lines are texts of their own. It changes only with the language.
Dep<String> MultilineText(const String& text);
String MultilineTextValue(const String& text);

}  // namespace Vantrel::I18n
