#include "files/Stream.h"

#include <sys/stat.h>

#include "files/Writing.h"

namespace Vantrel::Files {

namespace {

class FileSource final : public Source {
public:
    explicit FileSource(const std::string& path) : path_(path), file_(path, O_RDONLY) {
        struct stat info{};
        if (!file_.IsOpen() || fstat(file_.Number(), &info) != 0) FailWithErrno("Cannot open", path);
        if (S_ISDIR(info.st_mode)) throw Error("Cannot open " + path + ": it is a folder");
        length_ = info.st_size;
    }
    int64_t Length() const override { return length_; }
    size_t Read(char* into, size_t most) override {
        most = static_cast<size_t>(std::min<int64_t>(static_cast<int64_t>(most), length_ - position_));
        size_t got = file_.Read(into, most, path_);
        position_ += static_cast<int64_t>(got);
        return got;
    }

private:
    std::string path_;
    Descriptor file_;
    int64_t length_ = 0, position_ = 0;
};

class FileSink final : public Sink {
public:
    explicit FileSink(const std::string& path) : path_(path), file_(Create(path, 0666)) {}
    void Write(std::string_view bytes) override { file_.Write(bytes, path_); }
    void Close() override { file_ = Descriptor(); }

private:
    std::string path_;
    Descriptor file_;
};

}  // namespace

std::unique_ptr<Source> OpenFile(const std::string& path) { return std::make_unique<FileSource>(path); }
std::unique_ptr<Sink> CreateFile(const std::string& path) { return std::make_unique<FileSink>(path); }

}  // namespace Vantrel::Files
