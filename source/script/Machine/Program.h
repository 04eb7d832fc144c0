// An engine's script: nodes that are function calls on other nodes. One array holds the nodes, one their arguments.
#pragma once
#include <vector>

#include "Machine/Functions.h"

namespace Vantrel::Runtimes::Script {

struct Node {
    Node() = default;
    explicit Node(float value) : value(value) {}
    Node(Function func, int argp, int argc) : func(func), argp(argp), argc(argc) {}
    bool IsConstant() const { return func == Function::Constant; }

    Function func = Function::Constant;
    float value = 0;  // of a constant
    int argp = 0;     // where the node's arguments begin in the program's args: each names a node
    int argc = 0;
};

// Engines come from strangers, so a program is checked once, here. After that every node has the arguments that its function
// needs, every argument names a node, no node reaches itself, and the stack sizes that a run needs are known. The optimiser,
// the compiler and the machine rely on this and check none of it.
class Program {
public:
    Program() : Program({}, {}) {}
    // A missing argument counts as the constant 0. Throws an Error for an unknown function, for an argument that names no
    // node, for a node that reaches itself and for nodes that are nested too deeply.
    Program(std::vector<Node> nodes, std::vector<int> args);

    const Node& Arg(const Node& node, int i) const { return nodes[args[node.argp + i]]; }

    // The optimiser replaces nodes by simpler ones and moves arguments within their node's own range. The last node is not
    // the engine's: it is the 0 that all missing arguments refer to.
    std::vector<Node> nodes;
    std::vector<int> args;

    int EngineNodeCount() const { return static_cast<int>(nodes.size()) - 1; }
    const std::vector<int>& Order() const { return order_; }  // every node, after its arguments
    int ValueDepth() const { return valueDepth_; }            // most values on the stack at once
    int BlockDepth() const { return blockDepth_; }            // most open blocks at once

private:
    void CompleteArguments();
    void FindOrder();
    void MeasureDepths();

    std::vector<int> order_;
    int valueDepth_ = 0, blockDepth_ = 0;
};

}  // namespace Vantrel::Runtimes::Script
