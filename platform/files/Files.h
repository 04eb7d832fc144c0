// Whole files, read and written in one go. A write replaces the file in one step, so that after a crash it has either the
// old content or the new, never a part. Only the user can read the files, since some hold tokens. Any thread may call
// these; failures throw an Error that names the path.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Vantrel::Files {

// Fails if the file has more bytes than the limit.
std::string Read(const std::string& path, size_t limit = size_t(1) << 30);

// BeforeReplacing waits until the bytes are on the disk, so that even a power loss right after the call loses nothing.
// Later is for data that can be fetched again: a power loss within half a minute may leave the file empty or cut off.
enum class Flush { Later, BeforeReplacing };
// Creates missing folders.
void Write(const std::string& path, std::string_view bytes, Flush flush = Flush::Later);
// Flushes these files of a folder, as far as they exist. After that, it is safe to write a file that refers to them.
void FlushFiles(const std::string& folder, const std::vector<std::string>& names);

// Copies a file for use outside the program, with the usual permissions of a new file. A failure leaves the old one at `to`.
void Export(const std::string& path, const std::string& to);

void CreateFolder(const std::string& path);
bool Exists(const std::string& path);  // false for a folder

// Does nothing if there is no such file; fails for a folder. Without a flush, a power loss may bring the file back.
void Delete(const std::string& path, Flush flush = Flush::Later);
// Deletes a folder with everything in it. Links are removed, never followed.
void DeleteFolder(const std::string& path);

// Swaps the names of two files, in one step.
void Exchange(const std::string& path, const std::string& other);

// Keeps an unreadable file from being overwritten: renames it to a special name beside the old one, replacing a file
// that was set aside earlier. Does nothing if there is no such file.
void SetAside(const std::string& path);
// Also deletes the file that SetAside has kept of it.
void DeleteForGood(const std::string& path);

// Identifies a state of the file, only to be compared with another stamp. A missing file has a stamp of its own, and so
// has one whose state cannot be read.
struct Stamp {
    int64_t time, size;
    bool operator==(const Stamp&) const = default;
};
Stamp GetStamp(const std::string& path);

struct Entry {
    std::string name;
    int64_t size;
    int64_t lastWrite, lastAccess;  // in nanoseconds since 1970; lastAccess is set by MarkAccess
};
// The files directly in a folder, in no particular order. Empty if there is no such folder.
std::vector<Entry> List(const std::string& folder);
// Sets the time of the last access, which systems rarely keep by themselves. Never fails.
void MarkAccess(const std::string& path) noexcept;

}  // namespace Vantrel::Files
