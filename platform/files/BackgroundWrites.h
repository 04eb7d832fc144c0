// Writes files off the main thread, since replacing one can take many frames. Of several pending writes of one file only
// the last is done, at most one per second unless someone waits for the file. A failed write, for example on a full disk,
// stays pending and is retried every few seconds, whenever someone waits for the file, and when the program ends.
#pragma once
#include <exception>
#include <functional>
#include <optional>
#include <string>

#include "base/Task.h"
#include "files/Files.h"

namespace Vantrel::Files {

// `write` changes the file, on a worker or inside FinishWrites. A failure is logged once.
void ChangeLater(const std::string& path, std::function<void()> write);
// `makeContent` returns the new content, or nothing to delete the file. It runs on a worker, or inside FinishWrites
// or ReadLatest.
void WriteLater(const std::string& path, std::function<std::optional<std::string>()> makeContent,
    Flush flush = Flush::BeforeReplacing);

// Finishes all pending changes of the file; call this before reading it. Any thread may wait. Returns the failure that
// prevents a change, or null.
std::exception_ptr FinishWrites(const std::string& path);
// The same for every file.
void FinishWrites();
// The same for the main thread, without blocking it. The task fails if a change cannot be written.
Task<> Finished(std::string path);

// The file's latest content, even if WriteLater has not written it yet. Nothing if there is no file.
std::optional<std::string> ReadLatest(const std::string& path);

}  // namespace Vantrel::Files
