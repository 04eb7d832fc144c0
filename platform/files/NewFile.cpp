#include "files/NewFile.h"

#include <sys/stat.h>

#include <atomic>
#include <filesystem>
#include <mutex>
#include <set>

#include "files/DataFolder.h"
#include "files/Writing.h"

namespace Vantrel::Files {

namespace {

std::string FolderOf(const std::string& path) { return std::filesystem::path(path).parent_path().string(); }

bool IsInDataFolder(const std::string& folder) { return (folder + "/").starts_with(DataFolder::Path() + "/"); }

// The disk that holds the folder, or will hold it once it is created.
dev_t DiskOf(std::string folder) {
    struct stat info{};
    while (stat(folder.c_str(), &info) != 0 && errno == ENOENT && folder.size() > 1) folder = FolderOf(folder);
    return info.st_dev;
}

// In the data folder's "Temp", which is emptied at every start, so that an interrupted write leaves nothing behind. Only a
// file outside the data folder or on another disk starts beside its final place: no file moves between disks in one step.
std::string TemporaryPath(const std::string& folder) {
    static std::atomic<int> lastNumber;
    std::string name = std::to_string(getpid()) + "-" + std::to_string(++lastNumber);
    if (IsInDataFolder(folder) && DiskOf(folder) == DiskOf(DataFolder::Path())) return DataFolder::Path("Temp", name);
    return (std::filesystem::path(folder) / ("." + name)).string();
}

}  // namespace

// A folder's own name is stored in its parent, which may not have been flushed since. So the parents are flushed too,
// once for each folder in a run.
void FlushNames(const std::string& folder) {
    static std::mutex mutex;
    [[clang::no_destroy]] static std::set<std::string> flushed;
    Descriptor directory(folder, O_RDONLY | O_DIRECTORY);
    bool isFlushed = directory.IsOpen() && fsync(directory.Number()) == 0;
    // Not an error: some file systems need no flush, and some folders can be written to but not read.
    if (!isFlushed && errno != EINVAL && errno != EACCES && errno != ENOENT) FailWithErrno("Cannot write", folder);
    if (!IsInDataFolder(folder)) return;
    {
        std::lock_guard lock(mutex);
        if (flushed.contains(folder)) return;
    }
    FlushNames(FolderOf(folder));
    std::lock_guard lock(mutex);
    flushed.insert(folder);
}

NewFile::NewFile(const std::string& folder, int rights) : temporary_(TemporaryPath(folder)), file_(Create(temporary_, rights)) {}

NewFile::~NewFile() {
    if (!temporary_.empty()) unlink(temporary_.c_str());
}

void NewFile::MoveTo(const std::string& path, Flush flush) {
    // If the system starts writing the bytes now, the new name hardly ever reaches the disk before they do.
    sync_file_range(file_.Number(), 0, 0, SYNC_FILE_RANGE_WRITE);
    if (flush == Flush::BeforeReplacing && fsync(file_.Number()) != 0) FailWithErrno("Cannot write", path);
    bool isMoved = rename(temporary_.c_str(), path.c_str()) == 0;
    if (!isMoved && errno == ENOENT) {
        CreateFolder(FolderOf(path));
        isMoved = rename(temporary_.c_str(), path.c_str()) == 0;
    }
    if (!isMoved) FailToWrite("Cannot replace", path);
    temporary_.clear();
    if (flush == Flush::BeforeReplacing) FlushNames(FolderOf(path));
}

}  // namespace Vantrel::Files
