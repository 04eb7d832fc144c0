// Writing files off the main thread, for those that change many times a second: replacing one can take longer than a frame
// lasts. Of several writes of one file the last counts.
#pragma once
#include <functional>
#include <optional>
#include <string>

namespace Vantrel::Files {

// `make` gives the bytes, on a worker; without any the file is deleted. What fails is logged.
void WriteLater(const std::string& path, std::function<std::optional<std::string>()> make);

// Returns when everything is written: before such a file is read, and at the program's end.
void FinishWrites();

}  // namespace Vantrel::Files
