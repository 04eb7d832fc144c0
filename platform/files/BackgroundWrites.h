// Writing files off the main thread: replacing one can take longer than a frame lasts. Of several writes of one file that
// wait, only the last is done.
#pragma once
#include <functional>
#include <optional>
#include <string>

namespace Vantrel::Files {

// `write` changes the file, on a worker. What fails is logged.
void ChangeLater(const std::string& path, std::function<void()> write);
// `make` gives the new bytes, on a worker; without any the file is deleted.
void WriteLater(const std::string& path, std::function<std::optional<std::string>()> make);

// Returns when the file is as it has been asked for: before it is read. Any thread may wait.
void FinishWrites(const std::string& path);
// The same for every file.
void FinishWrites();

}  // namespace Vantrel::Files
