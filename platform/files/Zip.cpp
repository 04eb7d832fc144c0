#include "files/Zip.h"

#include <minizip/unzip.h>
#include <minizip/zip.h>

#include "base/Error.h"

namespace Vantrel::Files {

namespace {

class EntrySource final : public Source {
public:
    // Reopens the archive's own open file, so that it is found even when it has been renamed or deleted since.
    EntrySource(const Descriptor& file, uint64_t offset, uint64_t number, std::string name) : name_(std::move(name)) {
        archive_ = unzOpen64(("/proc/self/fd/" + std::to_string(file.Number())).c_str());
        unz64_file_pos place{offset, number};
        unz_file_info64 info{};
        if (!archive_ || unzGoToFilePos64(archive_, &place) != UNZ_OK || unzOpenCurrentFile(archive_) != UNZ_OK ||
            unzGetCurrentFileInfo64(archive_, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) {
            unzClose(archive_);
            Fail();
        }
        length_ = info.uncompressed_size;
    }
    ~EntrySource() override { unzClose(archive_); }

    int64_t Length() const override { return static_cast<int64_t>(length_); }
    size_t Read(char* into, size_t most) override {
        if (position_ == length_ || most == 0) return 0;
        int got = unzReadCurrentFile(archive_, into, static_cast<unsigned>(std::min(most, size_t(1) << 30)));
        if (got <= 0) Fail();
        position_ += static_cast<uint64_t>(got);
        // Closing compares the checksum.
        if (position_ == length_ && unzCloseCurrentFile(archive_) != UNZ_OK) Fail();
        return static_cast<size_t>(got);
    }

private:
    [[noreturn]] void Fail() const { throw Error("Cannot read " + name_ + " from the archive"); }

    std::string name_;
    unzFile archive_;
    uint64_t length_ = 0, position_ = 0;
};

class EntrySink final : public Sink {
public:
    explicit EntrySink(zipFile archive) : archive_(archive) {}
    ~EntrySink() override {
        if (archive_) zipCloseFileInZip(archive_);
    }
    void Write(std::string_view bytes) override {
        while (!bytes.empty()) {
            auto piece = bytes.substr(0, size_t(1) << 30);
            if (zipWriteInFileInZip(archive_, piece.data(), static_cast<unsigned>(piece.size())) != ZIP_OK) Fail();
            bytes.remove_prefix(piece.size());
        }
    }
    void Close() override {
        if (archive_ && zipCloseFileInZip(std::exchange(archive_, nullptr)) != ZIP_OK) Fail();
    }

private:
    [[noreturn]] static void Fail() { throw Error("Cannot write to the archive"); }
    zipFile archive_;
};

}  // namespace

ZipReader::ZipReader(const std::string& path) : path_(path), file_(path, O_RDONLY) {
    if (!file_.IsOpen()) FailWithErrno("Cannot open", path);
    // The library does not know an archive without entries, which is a record of 22 bytes.
    char start[23];
    if (file_.Read(start, sizeof start, path) == 22 && std::string_view(start, 4) == "PK\5\6") return;
    std::unique_ptr<void, int (*)(void*)> archive(unzOpen64(path.c_str()), unzClose);
    if (!archive) throw Error(path + " is no ZIP archive");
    std::string name(65536, '\0');
    int state = unzGoToFirstFile(archive.get());
    for (; state == UNZ_OK; state = unzGoToNextFile(archive.get())) {
        unz_file_info64 info{};
        unz64_file_pos place{};
        if (unzGetCurrentFileInfo64(archive.get(), &info, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK ||
            unzGetFilePos64(archive.get(), &place) != UNZ_OK) {
            throw Error(path + " is damaged");
        }
        std::string found = name.substr(0, info.size_filename);
        if (places_.try_emplace(found, Place{place.pos_in_zip_directory, place.num_of_file}).second) {
            names_.push_back(std::move(found));
        }
    }
    if (state != UNZ_END_OF_LIST_OF_FILE) throw Error(path + " is damaged");
}

std::unique_ptr<Source> ZipReader::Open(const std::string& name) const {
    auto place = places_.find(name);
    if (place == places_.end()) throw Error(path_ + " has no entry " + name);
    return std::make_unique<EntrySource>(file_, place->second.offset, place->second.number, name);
}

std::string ZipReader::Read(const std::string& name, size_t limit) const {
    auto source = Open(name);
    std::string bytes;
    char piece[65536];
    while (size_t got = source->Read(piece, sizeof piece)) {
        bytes.append(piece, got);
        if (bytes.size() > limit) throw Error(name + " holds more than " + std::to_string(limit) + " bytes");
    }
    return bytes;
}

ZipWriter::ZipWriter(const std::string& path) {
    // The library would replace a file that is there.
    if (!Descriptor(path, O_WRONLY | O_CREAT | O_EXCL, 0600).IsOpen()) FailWithErrno("Cannot create", path);
    archive_ = zipOpen64(path.c_str(), APPEND_STATUS_CREATE);
    if (!archive_) throw Error("Cannot create " + path);
}

ZipWriter::~ZipWriter() {
    if (archive_) zipClose(archive_, nullptr);
}

std::unique_ptr<Sink> ZipWriter::Add(const std::string& name) {
    constexpr unsigned long NamesAreUtf8 = 1 << 11;
    zip_fileinfo info{};
    info.dosDate = 1 << 21 | 1 << 5 | 1;  // the format's first day: the same content gives the same archive
    if (!archive_ || name.size() > 0xffff ||
        zipOpenNewFileInZip4_64(archive_, name.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
            Z_DEFAULT_COMPRESSION, 0, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr, 0, 0, NamesAreUtf8, 0) != ZIP_OK) {
        throw Error("Cannot add " + name + " to the archive");
    }
    return std::make_unique<EntrySink>(archive_);
}

void ZipWriter::Add(const std::string& name, std::string_view bytes) {
    auto entry = Add(name);
    entry->Write(bytes);
    entry->Close();
}

void ZipWriter::Close() {
    if (archive_ && zipClose(std::exchange(archive_, nullptr), nullptr) != ZIP_OK) throw Error("Cannot finish the archive");
}

}  // namespace Vantrel::Files
