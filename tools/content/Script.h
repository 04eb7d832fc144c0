// Reads the scripts of an engine: short texts with names for everything, from which the nodes of a program are made.
//
//   block Update = 1001              a block of memory, by the number that the runtime gives it
//   block EntityData = 4001, 4101, 32   the current entity's part, and the block and length of all entities' parts
//   def now = Update[0]              a name for an expression; it stands for the expression wherever it is named
//   def Half(x) = x / 2              the same with arguments, which are put in unevaluated
//   sprite note = "Note"             a sprite of the skin, by its name; clip, particle, text and icon work the same way
//   bucket taps = "{0} ms", note, 4  a graph on the result screen: its unit, its icon, and how wide that is (it is 2 high)
//   on update = ...                  a callback of the whole program; in an archetype: of its entities
//   archetype Tap input              what a level's entities can be; "input" if they are judged
//   data beat = "#BEAT", 0           a value of each entity, from the level, and what to use if it is missing
//   data time                        ... for the scripts to fill while the level is prepared
//   memory held                      ... that changes during the play
//   use Stage                        inserts the declarations of Stage.script, which lies beside this file or one folder up
//
// Expressions have the usual operators, the functions of the script machine, "{ a; b }", "if (a) b else c", "while (a)
// b", "cell = value" and "cell += value". "time of x" is the cell `time` of the entity with the number x.
#pragma once
#include <filesystem>
#include <nlohmann/json.hpp>

namespace Content {

// Returns the program's document.
nlohmann::json ReadScript(const std::filesystem::path& file);

}  // namespace Content
