#include "Script.h"

#include <charconv>
#include <fstream>
#include <map>
#include <sstream>

#include "Machine/Functions.h"

namespace Content {

namespace {

using Json = nlohmann::json;
using std::string;

struct Token {
    enum Kind { Name, Number, Text, Sign, End } kind;
    string text;
    string place;
};

[[noreturn]] void Fail(const Token& at, const string& what) { throw std::runtime_error(at.place + ": " + what); }

// Splits a file into tokens. Those of another file take the place of the words that `use` it.
std::vector<Token> ReadTokens(const std::filesystem::path& file) {
    std::ostringstream read;
    read << std::ifstream(file).rdbuf();
    string text = read.str();
    if (text.empty()) throw std::runtime_error(file.string() + " is missing");
    std::vector<Token> tokens;
    int line = 1;
    for (size_t i = 0; i < text.size();) {
        char c = text[i];
        size_t end = i + 1;
        auto isName = [&](size_t at) { return at < text.size() && (std::isalnum(text[at]) || text[at] == '_'); };
        Token::Kind kind = Token::Sign;
        if (c == '\n') ++line;
        if (std::isspace(c)) {
            i = end;
            continue;
        }
        if (text.compare(i, 2, "//") == 0) {
            i = std::min(text.find('\n', i), text.size());
            continue;
        }
        if (c == '"') {
            kind = Token::Text;
            end = text.find('"', end) + 1;
        } else if (std::isdigit(c)) {
            kind = Token::Number;
            while (isName(end) || text[end] == '.') ++end;
        } else if (isName(i)) {
            kind = Token::Name;
            while (isName(end)) ++end;
        } else if (static constexpr std::string_view Pairs = "== != <= >= && || += -= *= "; end < text.size() &&
            Pairs.find(text.substr(i, 2) + " ") != Pairs.npos) {
            ++end;
        }
        string word = text.substr(i, end - i);
        if (kind == Token::Text) word = word.substr(1, word.size() - 2);
        i = end;
        if (!tokens.empty() && tokens.back().text == "use" && kind == Token::Name) {
            tokens.pop_back();
            // The script of the game itself, or the one that all games share.
            auto used = file.parent_path() / (word + ".script");
            if (!exists(used)) used = file.parent_path().parent_path() / used.filename();
            for (Token& token : ReadTokens(used)) tokens.push_back(std::move(token));
        } else {
            tokens.push_back({kind, word, file.filename().string() + ":" + std::to_string(line)});
        }
    }
    return tokens;
}

class Reader {
public:
    explicit Reader(std::vector<Token> tokens) : tokens_(std::move(tokens)) {
        tokens_.push_back({Token::End, "", "the end"});
    }

    Json Read() {
        while (Peek().kind != Token::End) Declare();
        Json document = {
            {"skin", {{"sprites", sprites_}}},
            {"effect", {{"clips", clips_}}},
            {"particle", {{"effects", particles_}}},
            {"instruction", {{"texts", texts_}, {"icons", icons_}}},
            {"buckets", buckets_},
            {"archetypes", archetypes_},
            {"nodes", nodes_},
        };
        document.update(callbacks_);
        return document;
    }

private:
    // The words that begin a declaration, and so end the expression before them. A name follows each.
    using Declaration = void (Reader::*)(const string& name);
    static const std::map<std::string_view, Declaration> Declarations;
    bool IsAtDeclaration() const {
        return Peek().kind == Token::End || (Peek().kind == Token::Name && Declarations.contains(Peek().text));
    }

    struct Definition {
        std::vector<string> parameters;
        size_t body;
    };
    struct Block {
        int id, idOfAll, stride;
    };
    using Names = std::map<string, int>;  // names that stand for nodes
    struct Cells {
        Names nodes;
        std::map<string, int> count;  // of each block
        Json imports = Json::array();
    };

    const Token& Peek() const { return tokens_[at_]; }
    const Token& TakeToken() { return tokens_[at_++]; }
    bool TrySkip(std::string_view sign) {
        if (Peek().kind == Token::Text || Peek().text != sign || Peek().kind == Token::End) return false;
        ++at_;
        return true;
    }
    void Expect(std::string_view sign) {
        if (!TrySkip(sign)) Fail(Peek(), "\"" + string(sign) + "\" is missing before \"" + Peek().text + "\"");
    }
    string TakeName() {
        if (Peek().kind != Token::Name) Fail(Peek(), "a name is missing before \"" + Peek().text + "\"");
        return TakeToken().text;
    }
    double TakeNumber() {
        double sign = TrySkip("-") ? -1 : 1;
        if (Peek().kind != Token::Number) Fail(Peek(), "a number is missing before \"" + Peek().text + "\"");
        return sign * std::stod(TakeToken().text);
    }
    int TakeInteger() { return static_cast<int>(TakeNumber()); }

    void Declare() {
        Token word = TakeToken();
        auto declaration = Declarations.find(word.text);
        if (declaration == Declarations.end()) Fail(word, "\"" + word.text + "\" declares nothing");
        (this->*declaration->second)(TakeName());
    }

    void DeclareBlock(const string& name) {
        Expect("=");
        Block& block = blocks_[name] = {TakeInteger(), 0, 0};
        if (TrySkip(",")) {
            block.idOfAll = TakeInteger();
            Expect(",");
            block.stride = TakeInteger();
        }
    }

    void DeclareDefinition(const string& name) {
        Definition definition;
        if (TrySkip("(")) {
            while (!TrySkip(")")) {
                definition.parameters.push_back(TakeName());
                TrySkip(",");
            }
        }
        Expect("=");
        definition.body = at_;
        while (!IsAtDeclaration()) ++at_;
        // Definitions in an archetype hold only there.
        (archetypes_.empty() ? definitions_ : archetypeDefinitions_)[name] = definition;
    }

    void DeclareArchetype(const string& name) {
        if (archetypes_.empty()) commonCells_ = cells_;
        cells_ = commonCells_;
        archetypeDefinitions_.clear();
        archetypes_.push_back(
            {{"name", name}, {"hasInput", TrySkip("input")}, {"imports", cells_.imports}, {"exports", Json::array()}});
    }

    void DeclareCallback(const string& name) {
        double order = 0;
        if (TrySkip("(")) {
            order = TakeNumber();
            Expect(")");
        }
        Expect("=");
        int node = ReadExpression();
        if (archetypes_.empty()) callbacks_[name] = node;
        else archetypes_.back()[name] = {{"index", node}, {"order", order}};
    }

    void DeclareBucket(const string& name) {
        Expect("=");
        constants_[name] = static_cast<int>(buckets_.size());
        Json bucket = {{"unit", TakeToken().text}};
        Expect(",");
        int sprite = constants_.at(TakeName());
        Expect(",");
        bucket["sprites"] = {
            {{"id", sprite}, {"x", 0}, {"y", 0}, {"w", std::stoi(TakeToken().text)}, {"h", 2}, {"rotation", 0}}};
        buckets_.push_back(bucket);
    }

    void DeclareData(const string& name) { DeclareCell("EntityData", name); }
    void DeclareMemory(const string& name) { DeclareCell("EntityMemory", name); }
    void DeclareCell(const string& block, const string& name) {
        int index = cells_.count[block]++;
        cells_.nodes[name] = Node("Get", {Constant(blocks_.at(block).id), Constant(index)});
        if (!TrySkip("=")) return;
        Json import = {{"name", TakeToken().text}, {"index", index}};
        if (TrySkip(",")) import["def"] = TakeNumber();
        (archetypes_.empty() ? cells_.imports : archetypes_.back()["imports"]).push_back(import);
    }

    // Gives a number to something that the program finds elsewhere by its name, such as a sprite.
    template <Json Reader::* Things> void DeclareThing(const string& name) {
        Expect("=");
        Json& things = this->*Things;
        constants_[name] = static_cast<int>(things.size());
        things.push_back({{"name", TakeToken().text}, {"id", things.size()}});
    }

    // Equal expressions share their nodes, so a definition that is used often costs little.
    int Add(const Json& node) {
        auto [place, isNew] = nodeNumbers_.emplace(node.dump(), static_cast<int>(nodes_.size()));
        if (isNew) nodes_.push_back(node);
        return place->second;
    }
    int Constant(double value) { return Add({{"value", value}}); }
    int Node(std::string_view function, const std::vector<int>& args) {
        return Add({{"func", function}, {"args", args}});
    }

    int ReadExpression() {
        Token start = Peek();
        int left = ReadOperation(0);
        for (auto [sign, function] :
            {std::pair{"=", "Set"}, {"+=", "SetAdd"}, {"-=", "SetSubtract"}, {"*=", "SetMultiply"}}) {
            if (!TrySkip(sign)) continue;
            Json cell = nodes_[left];
            if (cell.value("func", "") != "Get") Fail(start, "only a cell can be given a value");
            return Node(function, {cell["args"][0], cell["args"][1], ReadExpression()});
        }
        return left;
    }

    int ReadOperation(int least) {
        struct Operator {
            const char *sign, *function;
            int rank;
        };
        static constexpr Operator Operators[] = {{"||", "Or", 1}, {"&&", "And", 2}, {"==", "Equal", 3},
            {"!=", "NotEqual", 3}, {"<=", "LessOr", 4}, {">=", "GreaterOr", 4}, {"<", "Less", 4}, {">", "Greater", 4},
            {"+", "Add", 5}, {"-", "Subtract", 5}, {"*", "Multiply", 6}, {"/", "Divide", 6}, {"%", "Mod", 6}};
        int left = ReadOperand();
        for (;;) {
            auto found = std::ranges::find_if(
                Operators, [&](auto& o) { return Peek().kind == Token::Sign && Peek().text == o.sign; });
            if (found == std::end(Operators) || found->rank <= least) return left;
            TakeToken();
            left = Node(found->function, {left, ReadOperation(found->rank)});
        }
    }

    int ReadOperand() {
        int node = ReadSimple();
        while (TrySkip("of")) {
            Json cell = nodes_[node];
            int id = nodes_[cell["args"][0].get<int>()].value("value", 0);
            auto block = std::ranges::find_if(blocks_, [&](auto& pair) { return pair.second.id == id; });
            if (block->second.idOfAll == 0) Fail(Peek(), "other entities' cells of " + block->first + " are out of reach");
            int start = Node("Multiply", {ReadSimple(), Constant(block->second.stride)});
            node = Node("Get", {Constant(static_cast<float>(block->second.idOfAll)), Node("Add", {start, cell["args"][1]})});
        }
        return node;
    }

    int ReadSimple() {
        if (TrySkip("(")) {
            int node = ReadExpression();
            Expect(")");
            return node;
        }
        if (Peek().text == "-" && tokens_[at_ + 1].kind == Token::Number) return Constant(TakeNumber());
        if (TrySkip("-")) return Node("Negate", {ReadOperand()});
        if (TrySkip("!")) return Node("Not", {ReadOperand()});
        if (TrySkip("{")) {
            std::vector<int> steps;
            while (!TrySkip("}")) {
                steps.push_back(ReadExpression());
                if (!TrySkip(";") && Peek().text != "}") Fail(Peek(), "\";\" is missing before \"" + Peek().text + "\"");
            }
            return Node("Execute", steps);
        }
        if (Peek().kind == Token::Number) return Constant(TakeNumber());
        return ReadNamed();
    }
    // Reads a condition, a loop, or a name. If a name means several things, the innermost counts.
    int ReadNamed() {
        Token token = Peek();
        string name = TakeName();
        if (name == "if" || name == "while") {
            Expect("(");
            int condition = ReadExpression();
            Expect(")");
            int body = ReadExpression();
            if (name == "while") return Node("While", {condition, body});
            return Node("If", {condition, body, TrySkip("else") ? ReadExpression() : Constant(0)});
        }
        if (auto bound = arguments_.find(name); bound != arguments_.end()) return bound->second;
        if (auto block = blocks_.find(name); block != blocks_.end()) {
            Expect("[");
            int index = ReadExpression();
            Expect("]");
            return Node("Get", {Constant(block->second.id), index});
        }
        if (auto constant = constants_.find(name); constant != constants_.end()) return Constant(constant->second);
        std::vector<int> arguments;
        if (TrySkip("(")) {
            while (!TrySkip(")")) {
                arguments.push_back(ReadExpression());
                if (!TrySkip(",") && Peek().text != ")") Fail(Peek(), "\",\" is missing before \"" + Peek().text + "\"");
            }
        }
        for (auto* definitions : {&archetypeDefinitions_, &definitions_}) {
            auto definition = definitions->find(name);
            if (definition != definitions->end()) return Expand(token, definition->second, arguments);
        }
        if (auto cell = cells_.nodes.find(name); cell != cells_.nodes.end()) return cell->second;

        using namespace Vantrel::Runtimes::Script;
        auto function = std::ranges::find(Functions, name, &FunctionInfo::name);
        if (function == Functions.end()) Fail(token, "nothing is called " + name);
        auto count = static_cast<int>(arguments.size());
        if (count < function->least || (function->most != Any && count > function->most))
            Fail(token, name + " takes other arguments");
        return Node(name, arguments);
    }

    int Expand(const Token& token, const Definition& definition, const std::vector<int>& values) {
        if (values.size() != definition.parameters.size()) Fail(token, token.text + " takes other arguments");
        if (++depth_ > 100) Fail(token, token.text + " is made of itself");
        Names arguments;
        for (size_t i = 0; i < values.size(); ++i) arguments[definition.parameters[i]] = values[i];
        std::swap(arguments, arguments_);
        size_t returnTo = std::exchange(at_, definition.body);
        int node = ReadExpression();
        if (!IsAtDeclaration()) Fail(Peek(), "\"" + Peek().text + "\" is left over");
        at_ = returnTo;
        std::swap(arguments, arguments_);
        --depth_;
        return node;
    }

    std::vector<Token> tokens_;
    size_t at_ = 0;
    int depth_ = 0;

    std::map<string, Block> blocks_;
    std::map<string, Definition> definitions_, archetypeDefinitions_;
    std::map<string, int> constants_;
    Cells cells_, commonCells_;  // of the current archetype, and of all archetypes
    Names arguments_;

    Json nodes_ = Json::array(), archetypes_ = Json::array(), buckets_ = Json::array(), callbacks_ = Json::object();
    Json sprites_ = Json::array(), clips_ = Json::array(), particles_ = Json::array(), texts_ = Json::array(),
         icons_ = Json::array();
    std::map<string, int> nodeNumbers_;  // by the nodes' text
};

const std::map<std::string_view, Reader::Declaration> Reader::Declarations = {
    {"block", &Reader::DeclareBlock},
    {"def", &Reader::DeclareDefinition},
    {"archetype", &Reader::DeclareArchetype},
    {"on", &Reader::DeclareCallback},
    {"bucket", &Reader::DeclareBucket},
    {"data", &Reader::DeclareData},
    {"memory", &Reader::DeclareMemory},
    {"sprite", &Reader::DeclareThing<&Reader::sprites_>},
    {"clip", &Reader::DeclareThing<&Reader::clips_>},
    {"particle", &Reader::DeclareThing<&Reader::particles_>},
    {"text", &Reader::DeclareThing<&Reader::texts_>},
    {"icon", &Reader::DeclareThing<&Reader::icons_>},
};

}  // namespace

Json ReadScript(const std::filesystem::path& file) { return Reader(ReadTokens(file)).Read(); }

}  // namespace Content
