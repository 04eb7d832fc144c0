// Packages the languages that players can choose: make-languages FOLDER PACKAGE. Each folder in FOLDER is one language, with
// translations of the files in texts/ (compile-texts.cpp explains their rows). A row with <Kind> makes eleven texts here
// too: in its words, <Kind> becomes the language's own name for the kind, which its rows Texts.#POST, Texts.#PLAYLIST and so
// on give. English is included, so that players can switch back.
#include <filesystem>
#include <fstream>
#include <iostream>

#include "Core/ItemType.h"
#include "Internationalization/Catalogue.h"
#include "files/Zip.h"
#include "support/Content.h"

using Vantrel::Testing::Json;
using Words = std::map<std::string, std::string>;  // by their paths

static Words ReadRows(const std::filesystem::path& folder) {
    Words rows;
    for (auto& file : std::filesystem::directory_iterator(folder)) {
        std::ifstream lines(file.path());
        for (std::string line; std::getline(lines, line);) {
            size_t middle = line.find(" = \"");
            if (middle != line.npos && line[0] != '#') rows[line.substr(0, middle)] = Json::parse(line.substr(middle + 3));
        }
    }
    return rows;
}

static std::string NameKind(std::string text, const std::string& name) {
    constexpr std::string_view Slot = "<Kind>";
    for (size_t place = 0; (place = text.find(Slot, place)) != text.npos; place += name.size()) {
        text.replace(place, Slot.size(), name);
    }
    return text;
}

static Words ReadLanguage(const std::filesystem::path& folder) {
    const Words rows = ReadRows(folder);
    Words texts;
    for (auto& [path, words] : rows) {
        if (!path.contains("<Kind>")) {
            texts[path] = words;
            continue;
        }
        for (auto kind : Vantrel::Core::ItemTypeUtils::Values()) {
            std::string name = Vantrel::Core::ItemTypeUtils::GetName(kind).ToStd(), key = "Texts.#";
            for (char letter : name) key += static_cast<char>(std::toupper(letter));
            texts[NameKind(path, name)] = NameKind(words, rows.at(key));
        }
    }
    return texts;
}

int main(int count, char** arguments) try {
    if (count != 3) throw std::runtime_error("Usage: make-languages FOLDER PACKAGE");
    std::vector<Words> languages(1);
    for (auto& [path, words] : Vantrel::I18n::Rows) languages[0][std::string(path)] = words;
    for (auto& folder : std::filesystem::directory_iterator(arguments[1])) languages.push_back(ReadLanguage(folder.path()));

    std::filesystem::remove(arguments[2]);
    Vantrel::Files::ZipWriter archive(arguments[2]);
    Json list = Json::array();
    for (auto& texts : languages) {
        const std::string& name = texts.at("Meta.Name");
        list.push_back({{"name", name}, {"title", texts.at("Meta.Title")}});
        Json entries = Json::array();
        for (auto& [path, words] : texts) {
            entries.push_back({{"key", path}, {"value", Vantrel::I18n::PutInAddresses(words).ToStd()}});
        }
        archive.Add(name + ".json", entries.dump());
    }
    archive.Add("list.json", list.dump());
    archive.Close();
} catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
}
