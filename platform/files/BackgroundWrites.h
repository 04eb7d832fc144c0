// Writing files off the main thread: replacing one can take longer than a frame lasts. Of several writes of one file that
// wait, only the last is done. One that fails, on a full disk for example, is kept: it is tried again every few seconds, whenever
// somebody waits for the file, and when the program ends.
#pragma once
#include <exception>
#include <functional>
#include <optional>
#include <string>

#include "files/Files.h"

namespace Vantrel::Files {

// `write` changes the file, on a worker. When it fails, that is logged once.
void ChangeLater(const std::string& path, std::function<void()> write);
// `make` gives the new bytes, on a worker; without any the file is deleted.
void WriteLater(const std::string& path, std::function<std::optional<std::string>()> make, Flush flush = Flush::BeforeReplacing);

// Returns when the file is as it has been asked for: before it is read. Any thread may wait. Gives what keeps it from that, null
// for nothing.
std::exception_ptr FinishWrites(const std::string& path);
// The same for every file.
void FinishWrites();

// What was last written to the file, also while the disk does not take it. Nothing when there is no file.
std::optional<std::string> ReadLatest(const std::string& path);

}  // namespace Vantrel::Files
