#include "files/Files.h"

#include <sys/stat.h>

#include <filesystem>

#include "base/Limits.h"
#include "files/Descriptor.h"
#include "files/NewFile.h"
#include "files/Writing.h"

namespace Vantrel::Files {

namespace {

constexpr Stamp MissingStamp{INT64_MIN + 1, -1}, UnknownStamp{INT64_MIN, -1};

int64_t Nanoseconds(const timespec& time) { return int64_t(time.tv_sec) * 1'000'000'000 + time.tv_nsec; }

std::string FolderOf(const std::string& path) { return std::filesystem::path(path).parent_path().string(); }

}  // namespace

std::string Read(const std::string& path, size_t limit) {
    Descriptor file(path, O_RDONLY);
    if (!file.IsOpen()) FailWithErrno("Cannot open", path);
    struct stat info{};
    if (fstat(file.Number(), &info) != 0) FailWithErrno("Cannot read", path);
    Limit{static_cast<int64_t>(limit), "bytes in a file"}.Check(info.st_size);
    std::string bytes(static_cast<size_t>(info.st_size), '\0');
    size_t readSize = 0;
    while (true) {
        if (readSize == bytes.size()) bytes.resize(readSize + 4096);  // room for the read that finds the end
        size_t got = file.Read(bytes.data() + readSize, bytes.size() - readSize, path);
        if (got == 0) break;
        readSize += got;
    }
    bytes.resize(readSize);
    return bytes;
}

void Write(const std::string& path, std::string_view bytes, Flush flush) {
    NewFile file(FolderOf(path));
    file.Write(bytes);
    file.MoveTo(path, flush);
}

void FlushFiles(const std::string& folder, const std::vector<std::string>& names) {
    auto openAndFlush = [](int (*flush)(int), const std::string& path) {
        Descriptor file(path, O_RDONLY);
        if (file.IsOpen() ? flush(file.Number()) != 0 : errno != ENOENT) FailWithErrno("Cannot write", path);
    };
    // Each file waits for the disk separately. For many, it is faster to flush the whole file system once.
    if (names.size() > 30) return openAndFlush(syncfs, folder);
    for (auto& name : names) openAndFlush(fsync, folder + "/" + name);
    FlushNames(folder);
}

void Export(const std::string& path, const std::string& to) {
    Descriptor source(path, O_RDONLY);
    if (!source.IsOpen()) FailWithErrno("Cannot open", path);
    NewFile copy(FolderOf(to), 0666);
    std::vector<char> piece(1 << 20);
    while (size_t got = source.Read(piece.data(), piece.size(), path)) copy.Write({piece.data(), got});
    copy.MoveTo(to, Flush::BeforeReplacing);
}

void CreateFolder(const std::string& path) {
    if (path.empty() || mkdir(path.c_str(), 0700) == 0) return;
    if (errno == ENOENT) {
        CreateFolder(FolderOf(path));
        if (mkdir(path.c_str(), 0700) == 0) return;
    }
    if (errno != EEXIST || !std::filesystem::is_directory(path)) FailToWrite("Cannot create the folder", path);
}

Descriptor Create(const std::string& path, int rights, Existing existing) {
    int flags = O_WRONLY | O_CREAT | (existing == Existing::Refuse ? O_EXCL : O_TRUNC);
    Descriptor file(path, flags, rights);
    if (!file.IsOpen() && errno == ENOENT) {
        CreateFolder(FolderOf(path));
        file = Descriptor(path, flags, rights);
    }
    if (!file.IsOpen()) FailToWrite("Cannot create", path);
    return file;
}

bool Exists(const std::string& path) {
    struct stat info{};
    return stat(path.c_str(), &info) == 0 && S_ISREG(info.st_mode);
}

void Delete(const std::string& path, Flush flush) {
    bool isDeleted = unlink(path.c_str()) == 0;
    if (!isDeleted && errno != ENOENT && errno != ENOTDIR) FailToWrite("Cannot delete", path);
    if (isDeleted && flush == Flush::BeforeReplacing) FlushNames(FolderOf(path));
}

void DeleteFolder(const std::string& path) {
    std::error_code error;
    std::filesystem::remove_all(path, error);
    if (error) throw Error("Cannot delete " + path + ": " + error.message());
}

void Exchange(const std::string& path, const std::string& other) {
    if (renameat2(AT_FDCWD, path.c_str(), AT_FDCWD, other.c_str(), RENAME_EXCHANGE) != 0) FailWithErrno("Cannot exchange", path);
}

// No other file has this name: escaped names never contain "%-".
static std::string AsideOf(const std::string& path) { return path + "%-unreadable"; }

void SetAside(const std::string& path) {
    if (rename(path.c_str(), AsideOf(path).c_str()) != 0 && errno != ENOENT && errno != ENOTDIR) {
        FailWithErrno("Cannot set aside", path);
    }
}

void DeleteForGood(const std::string& path) {
    for (auto& file : {AsideOf(path), path}) Delete(file, Flush::BeforeReplacing);
}

Stamp GetStamp(const std::string& path) {
    struct stat info{};
    if (stat(path.c_str(), &info) == 0) return {Nanoseconds(info.st_mtim), info.st_size};
    return errno == ENOENT || errno == ENOTDIR ? MissingStamp : UnknownStamp;
}

std::vector<Entry> List(const std::string& folder) {
    std::vector<Entry> entries;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        struct stat info{};
        if (lstat(entry->path().c_str(), &info) != 0 || !S_ISREG(info.st_mode)) continue;
        entries.push_back(
            {entry->path().filename().string(), info.st_size, Nanoseconds(info.st_mtim), Nanoseconds(info.st_atim)});
    }
    if (error && error != std::errc::no_such_file_or_directory) {
        throw Error("Cannot list " + folder + ": " + error.message());
    }
    return entries;
}

void MarkAccess(const std::string& path) noexcept {
    timespec times[2] = {{0, UTIME_NOW}, {0, UTIME_OMIT}};
    utimensat(AT_FDCWD, path.c_str(), times, 0);
}

}  // namespace Vantrel::Files
