#include "Machine/Program.h"

#include "base/Error.h"

namespace Vantrel::Runtimes::Script {

static constexpr int MaxNesting = 10000;  // the compiler recurses for each level

Program::Program(std::vector<Node> nodes, std::vector<int> args) : nodes(std::move(nodes)), args(std::move(args)) {
    CompleteArguments();
    FindOrder();
    MeasureDepths();
}

void Program::CompleteArguments() {
    int count = static_cast<int>(nodes.size()), zeroNode = count;
    auto size = static_cast<int64_t>(args.size());
    nodes.emplace_back(0.0f);
    for (int i = 0; i < count; ++i) {
        Node& node = nodes[i];
        auto refuse = [&](const std::string& why) { throw Error("Invalid script: node " + std::to_string(i) + why); };
        if (!IsFunction(node.func)) refuse(" has func=" + std::to_string(static_cast<int>(node.func)));
        if (node.argp < 0 || node.argc < 0 || int64_t{node.argp} + node.argc > size) refuse(" has arguments that do not exist");
        for (int arg : std::span(args).subspan(node.argp, node.argc)) {
            if (arg < 0 || arg >= count) refuse(" uses node " + std::to_string(arg) + " of " + std::to_string(count));
        }
        if (node.IsConstant() || (node.func == Function::Spawn && node.argc == 0)) node = Node(node.value);
        int missing = Info(node.func).least - node.argc;
        if (missing <= 0) continue;
        int start = static_cast<int>(args.size());
        for (int given = 0; given < node.argc; ++given) args.push_back(int{args[node.argp + given]});
        args.insert(args.end(), missing, zeroNode);
        node = Node(node.func, start, node.argc + missing);
    }
}

void Program::FindOrder() {
    enum : uint8_t { New, Open, Done };
    std::vector<uint8_t> states(nodes.size());
    std::vector<std::pair<int, int>> path;  // a node, and how many of its arguments have been followed
    order_.reserve(nodes.size());
    for (int root = 0; root < static_cast<int>(nodes.size()); ++root) {
        if (states[root] == New) path.emplace_back(root, 0);
        while (!path.empty()) {
            auto& [index, followed] = path.back();
            const Node& node = nodes[index];
            if (followed == node.argc) {
                states[index] = Done;
                order_.push_back(index);
                path.pop_back();
                continue;
            }
            states[index] = Open;
            int next = args[node.argp + followed++];
            if (states[next] == Open) throw Error("Invalid script: node " + std::to_string(next) + " uses itself");
            if (states[next] == New) path.emplace_back(next, 0);
        }
    }
}

void Program::MeasureDepths() {
    struct Depths {
        int nesting = 1, values = 1, blocks = 0;
    };
    std::vector<Depths> all(nodes.size());
    for (int index : order_) {
        const Node& node = nodes[index];
        const FunctionInfo& info = Info(node.func);
        bool combines = info.form == Form::Control || info.form == Form::Chained;  // holds a value while computing the next
        Depths& depths = all[index];
        depths.values = std::max<int>(1, info.most);
        for (int i = 0; i < node.argc; ++i) {
            const Depths& arg = all[args[node.argp + i]];
            depths.nesting = std::max(depths.nesting, arg.nesting + 1);
            depths.values = std::max(depths.values, arg.values + (combines ? 1 : std::min(i, 256)));
            depths.blocks = std::max(depths.blocks, arg.blocks);
        }
        if (node.func == Function::Block) ++depths.blocks;
        if (depths.nesting > MaxNesting) throw Error("Invalid script: nested too deeply");
        valueDepth_ = std::max(valueDepth_, depths.values);
        blockDepth_ = std::max(blockDepth_, depths.blocks);
    }
}

}  // namespace Vantrel::Runtimes::Script
