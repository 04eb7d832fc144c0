// Scripts as texts: "If(Get(10000, 0), 7, 8)".
#pragma once
#include <string>
#include <string_view>

#include "Machine/Program.h"

namespace Vantrel::Tests {

// Collects expressions as the nodes of one program.
class ScriptText {
public:
    ScriptText() = default;
    explicit ScriptText(std::string_view text) { Add(text); }

    // Returns the index of the expression's node. Callers come before what they call, unless hasCallersLast is set.
    int Add(std::string_view text);
    Runtimes::Script::Program Build() const { return {nodes, args}; }

    std::vector<Runtimes::Script::Node> nodes;
    std::vector<int> args;
    bool hasCallersLast = false;

private:
    int Read(std::string_view& text);
};

// Turns a node back into text.
std::string ToText(const Runtimes::Script::Program& program, int node = 0);

}  // namespace Vantrel::Tests
