#include "support/ScriptText.h"

#include <charconv>

#include "base/Error.h"

namespace Vantrel::Tests {

using namespace Runtimes::Script;

int ScriptText::Add(std::string_view text) {
    int node = Read(text);
    if (!text.empty()) throw Error("Left over: " + std::string(text));
    return node;
}

int ScriptText::Read(std::string_view& text) {
    auto skip = [&](char c) {
        text.remove_prefix(std::min(text.find_first_not_of(" \n"), text.size()));
        if (!text.starts_with(c)) return false;
        text.remove_prefix(1);
        return true;
    };
    skip(' ');
    float value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error == std::errc()) {
        text.remove_prefix(end - text.data());
        nodes.emplace_back(value);
        return static_cast<int>(nodes.size()) - 1;
    }
    std::string_view name = text.substr(0, text.find('('));
    auto info = std::ranges::find(Functions, name, &FunctionInfo::name);
    if (info == Functions.end()) throw Error("No function: " + std::string(text));
    text.remove_prefix(name.size());

    auto index = nodes.size();
    if (!hasCallersLast) nodes.emplace_back();
    std::vector<int> arguments;
    skip('(');
    while (!skip(')')) {
        arguments.push_back(Read(text));
        skip(',');
    }
    if (hasCallersLast) {
        index = nodes.size();
        nodes.emplace_back();
    }
    auto function = static_cast<Function>(info - Functions.begin());
    nodes[index] = Node(function, static_cast<int>(args.size()), static_cast<int>(arguments.size()));
    args.insert(args.end(), arguments.begin(), arguments.end());
    return static_cast<int>(index);
}

std::string ToText(const Program& program, int index) {
    const Node& node = program.nodes[index];
    std::string text(node.IsConstant() ? "" : Info(node.func).name);
    if (node.IsConstant()) {
        char buffer[32];
        return {buffer, std::to_chars(buffer, buffer + sizeof buffer, node.value).ptr};
    }
    for (int i = 0; i < node.argc; ++i) text += (i ? ", " : "(") + ToText(program, program.args[node.argp + i]);
    return text + (node.argc ? ")" : "()");
}

}  // namespace Vantrel::Tests
