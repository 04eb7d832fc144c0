// Whole files, read and written in one go. A write replaces the file in one step, so that a crash leaves the old content
// or the new one, never a piece. Files are readable by the user alone, since some hold tokens. Any thread may call these;
// what fails raises an Error that names the path.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Vantrel::Files {

// Fails for a file that is longer than the limit.
std::string Read(const std::string& path, size_t limit = size_t(1) << 30);

// BeforeReplacing waits until the bytes are on the disk, so that even a power cut right after the call loses nothing. Later is
// for what can be had again: a power cut within half a minute may leave an empty file, or one without its end.
enum class Flush { Later, BeforeReplacing };
// Creates the folders that are missing.
void Write(const std::string& path, std::string_view bytes, Flush flush = Flush::Later);
// Waits until these files of a folder lie on the disk, as far as there are such. What refers to them can then be written.
void Settle(const std::string& folder, const std::vector<std::string>& names);

// Copies a file out of the program's hands: whoever may read new files may read it, and what fails leaves the old one there.
void Export(const std::string& path, const std::string& to);

void CreateFolder(const std::string& path);
bool Exists(const std::string& path);  // as a file; a folder is none

// A file that is not there counts as deleted; a folder is an error. What is not flushed may come back with a power cut.
void Delete(const std::string& path, Flush flush = Flush::Later);
// With everything in it. Links are removed, never followed.
void DeleteFolder(const std::string& path);

// Each gets the other's name, in one step.
void Exchange(const std::string& path, const std::string& other);

// Keeps a file that could not be understood from being overwritten: renames it to a name of its own beside the old one,
// in place of one set aside earlier. Does nothing when there is no such file.
void SetAside(const std::string& path);
// Also what has been set aside of it.
void DeleteForGood(const std::string& path);

// Tells one state of a file from another; only ever compared. A missing file has a stamp of its own, and so has one that
// cannot be asked.
struct Stamp {
    int64_t time, size;
    bool operator==(const Stamp&) const = default;
};
Stamp GetStamp(const std::string& path);

struct Entry {
    std::string name;
    int64_t size;
    int64_t lastWrite, lastAccess;  // in nanoseconds since 1970; the second is what MarkAccess keeps
};
// The files of a folder, without those of its folders, in no order. Empty when there is no such folder.
std::vector<Entry> List(const std::string& folder);
// Systems rarely keep the time of the last access themselves. Never fails.
void MarkAccess(const std::string& path) noexcept;

}  // namespace Vantrel::Files
