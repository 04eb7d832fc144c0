// Turns the texts of texts/*.txt into code; the build runs it:  compile-texts FOLDER texts/Common.txt texts/Routes.txt ...
//
// A row is a text's path and its English words. The path is also the key under which translations know the text, and how
// code names it (I18n::Web.ServerHttpError). "{0}", "{1}" and so on are gaps that the program fills; "{{" stands for "{".
//
//     Web.ServerHttpError = "Server response: {0}"
//
// <Kind> in a path stands for each of the eleven kinds of items, so one row makes eleven texts. In their words:
//
//     <item> <items> <Item> <Items>   post, posts, Post, Posts; but SFX for effects, as players know them
//     <kind> <kinds> <Kind>           the same, with effects called effects
//
// Each file becomes a header with the names of its texts, and all together one source file with their paths and words. So
// a change of a text's words rebuilds only that source file, and a new text only what includes its header.
#include <algorithm>
#include <bit>
#include <fstream>
#include <iostream>
#include <span>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

namespace {

struct Text {
    std::string path, words;  // the words as they stand between quotes, here and in code
    int gaps;
};

// A group of texts and further groups, in the order in which the rows name them.
struct Group {
    std::string name;
    const Text* text = nullptr;  // set when this is a text
    std::vector<Group> members;
};

// Ends the build, and tells where the fault is.
struct Fault {
    std::string message;
};

void Replace(std::string& text, std::string_view slot, std::string_view value) {
    for (size_t place = 0; (place = text.find(slot, place)) != text.npos; place += value.size()) {
        text.replace(place, slot.size(), value);
    }
}

int CountGaps(std::string_view words) {
    unsigned foundGaps = 0;
    for (size_t i = 0; i < words.size(); ++i) {
        if (words[i] != '{' && words[i] != '}') continue;
        auto next = words.substr(i + 1);
        if (next.starts_with(words[i])) {
            ++i;
        } else if (words[i] == '{' && next.size() > 1 && next[0] >= '0' && next[0] <= '9' && next[1] == '}') {
            foundGaps |= 1u << (next[0] - '0');
            i += 2;
        } else {
            throw Fault{"a brace without its other half"};
        }
    }
    if (foundGaps & (foundGaps + 1)) throw Fault{"the numbers of the gaps leave one out"};
    return std::popcount(foundGaps);
}

void CheckWords(std::string_view words) {
    for (size_t i = 0; i < words.size(); ++i) {
        if (words[i] == '"') throw Fault{"a quotation mark inside the words needs a \\"};
        if (words[i] != '\\') continue;
        if (++i == words.size() || !std::string_view("n\"\\").contains(words[i])) throw Fault{"only \\n, \\\" and \\\\ are known"};
    }
}

// Adds the text of a row, or its eleven texts.
void ReadRow(const std::string& row, std::vector<Text>& texts) {
    size_t middle = row.find(" = \"");
    if (middle == row.npos || !row.ends_with('"') || row.size() < middle + 5) throw Fault{"a row reads: Path = \"Words\""};
    Text text{row.substr(0, middle), row.substr(middle + 4, row.size() - middle - 5), 0};
    CheckWords(text.words);
    text.gaps = CountGaps(text.words);
    if (!text.path.contains("<Kind>")) {
        texts.push_back(text);
        return;
    }
    for (std::string kind : {"Post", "Playlist", "Level", "Skin", "Background", "Effect", "Particle", "Engine", "Replay",
            "User", "Room"}) {
        std::string small = kind;
        small[0] = static_cast<char>(std::tolower(small[0]));
        bool isEffect = kind == "Effect";
        Text one = text;
        Replace(one.path, "<Kind>", kind);
        Replace(one.words, "<Kind>", kind);
        Replace(one.words, "<kind>", small);
        Replace(one.words, "<kinds>", small + "s");
        Replace(one.words, "<Item>", isEffect ? "SFX" : kind);
        Replace(one.words, "<Items>", isEffect ? "SFX" : kind + "s");
        Replace(one.words, "<item>", isEffect ? "SFX" : small);
        Replace(one.words, "<items>", isEffect ? "SFX" : small + "s");
        texts.push_back(one);
    }
}

std::vector<Text> ReadFile(const std::string& file) {
    std::ifstream stream(file);
    std::vector<Text> texts;
    std::string row;
    for (int line = 1; std::getline(stream, row); ++line) {
        if (row.empty() || row[0] == '#') continue;
        try {
            ReadRow(row, texts);
        } catch (const Fault& fault) {
            throw Fault{file + ":" + std::to_string(line) + ": " + fault.message};
        }
    }
    return texts;
}

// Servers name a text as "#LANE_SIZE", code as LaneSize.
std::string NameInCode(const std::string& segment) {
    if (segment[0] != '#') return segment;
    std::string name;
    for (size_t i = 1; i < segment.size(); ++i) {
        if (segment[i] == '_') continue;
        bool isFirst = segment[i - 1] == '#' || segment[i - 1] == '_';
        name += static_cast<char>(isFirst ? std::toupper(segment[i]) : std::tolower(segment[i]));
    }
    return name;
}

void Insert(Group& root, const Text& text) {
    Group* group = &root;
    std::stringstream path(text.path);
    std::string segment;
    while (std::getline(path, segment, '.')) {
        std::string name = NameInCode(segment);
        auto member = std::ranges::find(group->members, name, &Group::name);
        if (member == group->members.end()) member = group->members.insert(member, {name, nullptr, {}});
        else if (member->text) throw Fault{text.path + " stands there twice, or is also a group"};
        group = &*member;
    }
    if (!group->members.empty()) throw Fault{text.path + " is also a group"};
    group->text = &text;
}

// The type of a text or group. Groups of the commonest shapes share a type, so that a function can take any of them.
std::string TypeOf(const Group& group, int depth) {
    if (group.text) return group.text->gaps ? "FormatText<" + std::to_string(group.text->gaps) + ">" : "PlainText";
    std::string indent(depth * 4, ' '), members, shape;
    for (auto& member : group.members) {
        std::string declaration = TypeOf(member, depth + 1) + " " + member.name + ";";
        members += indent + "    " + declaration + "\n";
        shape += declaration;
    }
    if (shape == "PlainText Title;") return "TitledI18n";
    if (shape == "PlainText Title;PlainText Description;") return "DescribedI18n";
    if (shape == "PlainText Loading;FormatText<1> Error;") return "TaskI18n";
    return "struct " + group.name + "I18n {\n" + members + indent + "}";
}

// Writes the numbers of the group's texts, which are their places in the table.
void WriteNumbers(std::ostream& out, const Group& group, const std::vector<Text>& table) {
    out << '{';
    for (auto& member : group.members) {
        if (member.text) out << std::ranges::lower_bound(table, member.text->path, {}, &Text::path) - table.begin();
        else WriteNumbers(out, member, table);
        out << ", ";
    }
    out << '}';
}

// Leaves the file alone if it already has this content, so that nothing that depends on it is rebuilt.
void WriteIfChanged(const std::string& file, const std::string& content) {
    std::stringstream found;
    found << std::ifstream(file).rdbuf();
    if (found.str() != content) std::ofstream(file) << content;
}

struct File {
    std::string name;
    std::vector<Text> texts;
};

void WriteCode(const std::string& folder, const std::vector<File>& files) {
    std::vector<Text> table;
    for (auto& file : files) table.insert(table.end(), file.texts.begin(), file.texts.end());
    std::ranges::sort(table, {}, &Text::path);

    std::stringstream source, trees;
    source << "// Made from texts/.\n#include \"Internationalization/Catalogue.h\"\n\n";
    for (auto& [name, texts] : files) {
        Group root;
        for (auto& text : texts) Insert(root, text);
        if (root.members.size() != 1 || root.members[0].name != name) throw Fault{name + ".txt holds a path of another file"};
        std::stringstream header;
        header << "// Made from texts/" << name << ".txt.\n#pragma once\n#include \"Internationalization/Text.h\"\n\n"
            << "namespace Vantrel::I18n {\n\nextern const " << TypeOf(root.members[0], 0) << ' ' << name
            << ";\n\n}  // namespace Vantrel::I18n\n";
        WriteIfChanged(folder + "/" + name + ".h", header.str());

        source << "#include \"I18n/" << name << ".h\"\n";
        trees << "constinit const decltype(" << name << ") " << name;
        WriteNumbers(trees, root.members[0], table);
        trees << ";\n";
    }
    source << "\nnamespace Vantrel::I18n {\n\n" << trees.str() << "\nconstexpr Row Table[] = {\n";
    for (auto& text : table) source << "    {\"" << text.path << "\", \"" << text.words << "\"},\n";
    source << "};\nconstinit const std::span<const Row> Rows = Table;\n\n}  // namespace Vantrel::I18n\n";
    WriteIfChanged(folder + "/Catalogue.cpp", source.str());
}

}  // namespace

int main(int count, char** arguments) try {
    std::vector<File> files;
    for (std::string file : std::span(arguments + 2, arguments + count)) {
        size_t name = file.rfind('/') + 1;
        files.push_back({file.substr(name, file.rfind('.') - name), ReadFile(file)});
    }
    WriteCode(arguments[1], files);
} catch (const Fault& fault) {
    std::cerr << fault.message << '\n';
    return 1;
}
