#include "Texts.h"

#include <fstream>
#include <sstream>

namespace SampleServer {

std::string Trim(const std::string& text) {
    size_t start = text.find_first_not_of(" \t"), end = text.find_last_not_of(" \t");
    return start == text.npos ? "" : text.substr(start, end - start + 1);
}

Cells Split(const std::string& text, char mark) {
    Cells cells;
    std::istringstream stream(text);
    for (std::string cell; std::getline(stream, cell, mark);) cells.push_back(Trim(cell));
    return cells;
}

std::vector<std::string> ReadLines(const std::filesystem::path& file) {
    std::ifstream stream(file);
    if (!stream) throw std::runtime_error("Cannot read " + file.string());
    std::vector<std::string> lines;
    for (std::string line; std::getline(stream, line);) {
        if (!line.starts_with("# ")) lines.push_back(line);
    }
    return lines;
}

std::vector<Cells> ReadTable(const std::filesystem::path& file) {
    std::vector<Cells> rows;
    for (auto& line : ReadLines(file)) {
        if (!line.empty()) rows.push_back(Split(line, '|'));
    }
    return rows;
}

std::vector<std::pair<std::string, std::vector<std::string>>> ReadParts(const std::filesystem::path& file) {
    std::vector<std::pair<std::string, std::vector<std::string>>> parts;
    for (auto& line : ReadLines(file)) {
        if (line.starts_with("= ")) parts.push_back({line.substr(2), {}});
        else if (!parts.empty()) parts.back().second.push_back(line);
    }
    for (auto& [title, lines] : parts) {
        while (!lines.empty() && lines.back().empty()) lines.pop_back();
    }
    return parts;
}

int SeedOf(const std::string& text) {
    uint32_t hash = 2166136261u;
    for (unsigned char byte : text) hash = (hash ^ byte) * 16777619u;
    return static_cast<int>(hash >> 8);
}

}  // namespace SampleServer
