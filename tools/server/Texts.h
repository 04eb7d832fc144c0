// The sample server's data files. Cells of a line are separated by "|". A line that begins with "# " is a comment.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace SampleServer {

using Cells = std::vector<std::string>;

Cells Split(const std::string& text, char mark);  // without spaces at the ends
std::string Trim(const std::string& text);
std::vector<std::string> ReadLines(const std::filesystem::path& file);
std::vector<Cells> ReadTable(const std::filesystem::path& file);
// Returns the parts of a file: each heading, which is a line that begins with "= ", and the lines below it.
std::vector<std::pair<std::string, std::vector<std::string>>> ReadParts(const std::filesystem::path& file);

// Random choices that are the same for the same text, on every machine.
int SeedOf(const std::string& text);
template <class Items>
auto& Choose(const Items& items, int seed, int number) {
    return items[static_cast<size_t>(static_cast<uint32_t>(seed * 31 + number) * 2654435761u >> 8) % items.size()];
}

}  // namespace SampleServer
