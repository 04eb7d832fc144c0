#include "files/Zip.h"

#include <minizip/unzip.h>
#include <minizip/zip.h>

#include "base/Limits.h"
#include "files/Writing.h"

namespace Vantrel::Files {

namespace {

// Decompresses by itself, since the library never checks whether an entry holds more than it states.
class EntrySource final : public Source {
public:
    // Reopens the archive through its open descriptor, which works even if the file has been renamed or deleted since.
    EntrySource(const Descriptor& file, uint64_t offset, uint64_t number, std::string name) : name_(std::move(name)) {
        archive_.reset(unzOpen64(("/proc/self/fd/" + std::to_string(file.Number())).c_str()));
        unz64_file_pos place{offset, number};
        int method = 0, level = 0;
        constexpr int AsItIs = 1;
        if (!archive_ || unzGoToFilePos64(archive_.get(), &place) != UNZ_OK ||
            unzGetCurrentFileInfo64(archive_.get(), &info_, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) {
            Fail();
        }
        if (unzOpenCurrentFile2(archive_.get(), &method, &level, AsItIs) != UNZ_OK) {
            OpenFar(file, offset);
            method = static_cast<int>(info_.compression_method);
        }
        bool isEncrypted = info_.flag & 1;
        if (isEncrypted || (method != 0 && method != Z_DEFLATED) || info_.uncompressed_size > INT64_MAX) Fail();
        isPacked_ = method == Z_DEFLATED;
        if (inflateInit2(&z_, -MAX_WBITS) != Z_OK) Fail();
    }
    ~EntrySource() override { inflateEnd(&z_); }

    int64_t Length() const override { return static_cast<int64_t>(info_.uncompressed_size); }
    size_t Read(char* into, size_t most) override {
        if (most == 0) return 0;
        uint64_t left = info_.uncompressed_size - position_;
        if (left == 0) {
            char more;
            if (Unpack(&more, 1) != 0 || crc_ != info_.crc) Fail();
            return 0;
        }
        size_t got = Unpack(into, std::min({most, left, size_t(1) << 30}));
        if (got == 0) Fail();
        position_ += got;
        crc_ = crc32_z(crc_, reinterpret_cast<Bytef*>(into), got);
        return got;
    }

private:
    // Also fails if the compressed data is cut off.
    size_t Unpack(char* into, size_t most) {
        if (!isPacked_) return ReadPacked(into, most);
        z_.next_out = reinterpret_cast<Bytef*>(into);
        z_.avail_out = static_cast<uInt>(most);
        for (int state = Z_OK; z_.avail_out > 0 && state != Z_STREAM_END;) {
            if (z_.avail_in == 0) {
                z_.avail_in = static_cast<uInt>(ReadPacked(packed_, sizeof packed_));
                z_.next_in = reinterpret_cast<Bytef*>(packed_);
            }
            state = inflate(&z_, Z_NO_FLUSH);
            if (state != Z_OK && state != Z_STREAM_END) Fail();
        }
        return most - z_.avail_out;
    }
    // The library misreads the place of an entry that begins beyond 4 GB. `record` is where the directory describes the entry.
    // Behind the name, it has fields of several kinds. Kind 1 holds what needs eight bytes: the sizes if they do, then the place.
    void OpenFar(const Descriptor& file, uint64_t record) {
        auto read = [&](auto& value, uint64_t at) {
            if (pread(file.Number(), &value, sizeof value, static_cast<off_t>(at)) != sizeof value) Fail();
        };
        uint32_t shortPlace = 0;
        uint16_t field[2]{}, lengths[2]{};  // a field's kind and length
        uint64_t begin = 0, at = record + 46 + info_.size_filename, end = at + info_.size_file_extra;
        read(shortPlace, record + 42);
        if (shortPlace != UINT32_MAX) Fail();
        for (read(field, at); field[0] != 1; read(field, at)) {
            at += sizeof field + field[1];
            if (at >= end) Fail();
        }
        at += sizeof field;
        for (uint64_t size : {info_.uncompressed_size, info_.compressed_size}) at += size == UINT32_MAX ? 8 : 0;
        read(begin, at);
        read(lengths, begin + 26);
        far_ = Descriptor("/proc/self/fd/" + std::to_string(file.Number()), O_RDONLY);
        lseek(far_.Number(), static_cast<off_t>(begin + 30 + lengths[0] + lengths[1]), SEEK_SET);
        farLeft_ = info_.compressed_size;
    }
    size_t ReadPacked(char* into, size_t most) {
        if (far_.IsOpen()) {
            size_t got = far_.Read(into, std::min<uint64_t>(most, farLeft_), name_);
            farLeft_ -= got;
            return got;
        }
        int got = unzReadCurrentFile(archive_.get(), into, static_cast<unsigned>(most));
        if (got < 0) Fail();
        return static_cast<size_t>(got);
    }
    [[noreturn]] void Fail() const { throw Error("Cannot read " + name_ + " from the archive"); }

    std::string name_;
    std::unique_ptr<void, int (*)(void*)> archive_{nullptr, unzClose};
    unz_file_info64 info_{};
    bool isPacked_ = false;
    Descriptor far_;
    uint64_t farLeft_ = 0;
    z_stream z_{};
    char packed_[65536];
    uint64_t position_ = 0;
    uLong crc_ = 0;
};

}  // namespace

// Compresses an entry in memory and adds it only when it is complete, since the library cannot remove one from the archive.
class ZipWriter::Packer {
public:
    Packer() {
        if (deflateInit2(&z_, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
            throw Error("Cannot compress");
        }
    }
    ~Packer() { deflateEnd(&z_); }

    void Begin() {
        deflateReset(&z_);
        packed_.clear();
        size_ = crc_ = 0;
    }
    void Add(std::string_view bytes) {
        size_ += bytes.size();
        crc_ = crc32_z(crc_, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
        for (constexpr size_t Most = 1 << 30; !bytes.empty(); bytes.remove_prefix(std::min(bytes.size(), Most))) {
            Pack(bytes.substr(0, Most), Z_NO_FLUSH);
        }
    }
    bool WriteTo(zipFile archive, const std::string& name) {
        Pack("", Z_FINISH);
        constexpr unsigned long NamesAreUtf8 = 1 << 11;
        constexpr int AsItIs = 1;
        zip_fileinfo info{};
        info.dosDate = 1 << 21 | 1 << 16;  // the format's first day: the same content gives the same archive
        bool needsZip64 = std::max(size_, packed_.size()) >= UINT32_MAX;
        if (zipOpenNewFileInZip4_64(archive, name.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                Z_DEFAULT_COMPRESSION, AsItIs, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr, 0, 0, NamesAreUtf8,
                needsZip64) != ZIP_OK) {
            return false;
        }
        for (std::string_view rest = packed_; !rest.empty();) {
            auto piece = rest.substr(0, size_t(1) << 30);
            if (zipWriteInFileInZip(archive, piece.data(), static_cast<unsigned>(piece.size())) != ZIP_OK) return false;
            rest.remove_prefix(piece.size());
        }
        return zipCloseFileInZipRaw64(archive, size_, crc_) == ZIP_OK;
    }

private:
    void Pack(std::string_view bytes, int flush) {
        z_.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
        z_.avail_in = static_cast<uInt>(bytes.size());
        do {
            z_.next_out = reinterpret_cast<Bytef*>(piece_);
            z_.avail_out = sizeof piece_;
            deflate(&z_, flush);
            packed_.append(piece_, sizeof piece_ - z_.avail_out);
        } while (z_.avail_out == 0);
    }

    z_stream z_{};
    char piece_[65536];
    std::string packed_;
    size_t size_ = 0;
    uLong crc_ = 0;
};

[[noreturn]] static void FailToAdd(const std::string& name) { throw Error("Cannot add " + name + " to the archive"); }

// The library does not say why a write has failed. If errno was cleared before, it has the reason.
static void FailIfDiskIsFull(const std::string& what) {
    if (DiskError::IsMeantBy(errno)) FailWithErrno("Cannot write", what);
}

class ZipWriter::Entry final : public Sink {
public:
    Entry(ZipWriter& writer, std::string name) : writer_(writer), name_(std::move(name)) { writer_.packer_->Begin(); }
    void Write(std::string_view bytes) override { writer_.packer_->Add(bytes); }
    void Close() override {
        errno = 0;
        writer_.isBroken_ = !writer_.packer_->WriteTo(writer_.archive_, name_);
        if (!writer_.isBroken_) return;
        FailIfDiskIsFull(name_);
        FailToAdd(name_);
    }

private:
    ZipWriter& writer_;
    std::string name_;
};

ZipReader::ZipReader(const std::string& path) : path_(path), file_(path, O_RDONLY) {
    if (!file_.IsOpen()) FailWithErrno("Cannot open", path);
    // The library rejects an archive without entries, which is a single record of 22 bytes.
    char start[23];
    if (file_.Read(start, sizeof start, path) == 22 && std::string_view(start, 4) == "PK\5\6") return;
    std::unique_ptr<void, int (*)(void*)> archive(unzOpen64(path.c_str()), unzClose);
    if (!archive) throw Error(path + " is no ZIP archive");
    std::string name(65536, '\0');
    uint64_t end = 0;
    int state = unzGoToFirstFile(archive.get());
    for (; state == UNZ_OK; state = unzGoToNextFile(archive.get())) {
        unz_file_info64 info{};
        unz64_file_pos place{};
        if (unzGetCurrentFileInfo64(archive.get(), &info, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK ||
            unzGetFilePos64(archive.get(), &place) != UNZ_OK) {
            throw Error(path + " is damaged");
        }
        end = place.pos_in_zip_directory + 46 + info.size_filename + info.size_file_extra + info.size_file_comment;
        std::string entryName = name.substr(0, info.size_filename);
        if (places_.try_emplace(entryName, Place{place.pos_in_zip_directory, place.num_of_file}).second) {
            names_.push_back(std::move(entryName));
        }
    }
    // The library finds no end behind 65,535 entries or more: it takes the record that follows them for a damaged entry.
    char next[4]{};
    if (state == UNZ_BADZIPFILE && names_.size() >= 0xffff && pread(file_.Number(), next, 4, static_cast<off_t>(end)) == 4) {
        std::string_view mark(next, 4);
        if (mark == "PK\5\6" || mark == "PK\6\6") state = UNZ_END_OF_LIST_OF_FILE;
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
        Limit{static_cast<int64_t>(limit), "bytes in an archive's entry"}.Check(std::ssize(bytes));
    }
    return bytes;
}

ZipWriter::ZipWriter(const std::string& path) : packer_(std::make_unique<Packer>()) {
    Create(path, 0600, Existing::Refuse);  // the library would replace an existing file
    archive_ = zipOpen64(path.c_str(), APPEND_STATUS_CREATE);
    if (!archive_) throw Error("Cannot create " + path);
}

ZipWriter::~ZipWriter() {
    if (archive_) zipClose(archive_, nullptr);
}

std::unique_ptr<Sink> ZipWriter::Add(const std::string& name) {
    if (!archive_ || isBroken_ || name.size() > 0xffff) FailToAdd(name);
    return std::make_unique<Entry>(*this, name);
}

void ZipWriter::Add(const std::string& name, std::string_view bytes) {
    auto entry = Add(name);
    entry->Write(bytes);
    entry->Close();
}

void ZipWriter::Close() {
    errno = 0;
    bool isDone = !archive_ || zipClose(std::exchange(archive_, nullptr), nullptr) == ZIP_OK;
    if (!isDone) FailIfDiskIsFull("the archive");
    if (!isDone || isBroken_) throw Error("Cannot finish the archive");
}

}  // namespace Vantrel::Files
