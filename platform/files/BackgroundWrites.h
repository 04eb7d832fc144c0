// Writing files off the main thread: replacing one can take longer than many frames last. Of several writes of one file that
// wait, only the last is done, and no more than one in a second unless somebody waits for the file. One that fails, on a full
// disk for example, is kept: it is tried again every few seconds, whenever somebody waits for it, and when the program ends.
#pragma once
#include <exception>
#include <functional>
#include <optional>
#include <string>

#include "base/Task.h"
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
// For the main thread, which goes on meanwhile: ends when the file is as it has been asked for, and fails when it cannot be.
Task<> Finished(std::string path);

// What WriteLater was last given for the file, whether or not the disk has it yet. Nothing when there is no file.
std::optional<std::string> ReadLatest(const std::string& path);

}  // namespace Vantrel::Files
