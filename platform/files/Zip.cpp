#include "files/Zip.h"

#include <minizip/zip.h>

#include <cstring>

#include "base/Limits.h"
#include "files/Writing.h"

namespace Vantrel::Files {

// The library only writes archives. It would not read all that are larger than 4 GB or have 65,535 entries, and does not check
// whether an entry holds more than it states.

// Throws if the file ends before.
static std::string ReadAt(const Descriptor& file, uint64_t place, size_t length) {
    std::string bytes(length, '\0');
    ssize_t got = pread(file.Number(), bytes.data(), length, static_cast<off_t>(place));
    if (got != static_cast<ssize_t>(length)) throw Error("The archive ends too early");
    return bytes;
}

template <class T> static T NumberAt(std::string_view bytes, size_t place) {
    T number{};
    if (place + sizeof number > bytes.size()) throw Error("A record of the archive is too short");
    std::memcpy(&number, bytes.data() + place, sizeof number);
    return number;
}

class ZipReader::EntrySource final : public Source {
public:
    EntrySource(const Descriptor& file, const Entry& entry, std::string name)
        : name_(std::move(name)), file_(fcntl(file.Number(), F_DUPFD_CLOEXEC, 0)), entry_(entry),
          packedLeft_(entry.packedLength) {
        std::string start = ReadAt(file_, entry.place, 30);
        bool isEncrypted = entry.flags & 1, isKnown = entry.method == 0 || entry.method == Z_DEFLATED;
        if (!start.starts_with("PK\3\4") || isEncrypted || !isKnown || entry.length > INT64_MAX) Fail();
        place_ = entry.place + start.size() + NumberAt<uint16_t>(start, 26) + NumberAt<uint16_t>(start, 28);
        if (inflateInit2(&z_, -MAX_WBITS) != Z_OK) Fail();
    }
    ~EntrySource() override { inflateEnd(&z_); }

    int64_t Length() const override { return static_cast<int64_t>(entry_.length); }
    size_t Read(char* into, size_t most) override {
        if (most == 0) return 0;
        uint64_t left = entry_.length - position_;
        if (left == 0) {
            char more;
            if (Unpack(&more, 1) != 0 || crc_ != entry_.crc) Fail();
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
        if (entry_.method == 0) return ReadPacked(into, most);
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
    size_t ReadPacked(char* into, size_t most) {
        ssize_t got = pread(file_.Number(), into, std::min<uint64_t>(most, packedLeft_), static_cast<off_t>(place_));
        if (got < 0) Fail();
        place_ += static_cast<size_t>(got);
        packedLeft_ -= static_cast<size_t>(got);
        return static_cast<size_t>(got);
    }
    [[noreturn]] void Fail() const { throw Error("Cannot read " + name_ + " from the archive"); }

    std::string name_;
    Descriptor file_;
    Entry entry_;
    uint64_t place_ = 0, packedLeft_;
    z_stream z_{};
    char packed_[65536];
    uint64_t position_ = 0;
    uLong crc_ = 0;
};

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
    try {
        ReadDirectory();
    } catch (const Error& error) {
        throw Error(path + " is no ZIP archive, or damaged: " + error.what());
    }
}

void ZipReader::ReadDirectory() {
    // The file ends with a record of 22 bytes and a comment. It says where the directory is, which lies in front of it.
    auto length = static_cast<uint64_t>(lseek(file_.Number(), 0, SEEK_END));
    size_t tailLength = std::min<uint64_t>(length, 76 + 22 + 0xffff);
    std::string tail = ReadAt(file_, length - tailLength, tailLength);
    size_t last = tail.rfind("PK\5\6");
    if (last == tail.npos) throw Error("It has no directory");
    auto part = NumberAt<uint16_t>(tail, last + 4);  // 0xffff stands for a longer number
    if (part != 0 && part != 0xffff) throw Error("It is only the last of several files");
    uint64_t size = NumberAt<uint32_t>(tail, last + 12), begin = NumberAt<uint32_t>(tail, last + 16);
    // If its numbers are too short, a record with longer ones begins 76 bytes before it.
    if (last >= 76 && tail.compare(last - 76, 4, "PK\6\6") == 0) {
        last -= 76;
        size = NumberAt<uint64_t>(tail, last + 40), begin = NumberAt<uint64_t>(tail, last + 48);
    }
    uint64_t end = length - tailLength + last, place = end - size;
    uint64_t before = place - begin;  // something else may stand before the archive
    while (place != end) {
        std::string record = ReadAt(file_, place, 46);
        if (!record.starts_with("PK\1\2")) throw Error("An entry has no description");
        size_t nameLength = NumberAt<uint16_t>(record, 28), fieldsLength = NumberAt<uint16_t>(record, 30);
        std::string name = ReadAt(file_, place + record.size(), nameLength + fieldsLength);
        Entry entry{NumberAt<uint32_t>(record, 20), NumberAt<uint32_t>(record, 24), NumberAt<uint32_t>(record, 42),
            NumberAt<uint32_t>(record, 16), NumberAt<uint16_t>(record, 8), NumberAt<uint16_t>(record, 10)};
        // Behind the name, there are fields of several kinds. Kind 1 has the numbers that need eight bytes, in this order.
        for (size_t at = nameLength; at + 4 <= name.size(); at += 4 + NumberAt<uint16_t>(name, at + 2)) {
            if (NumberAt<uint16_t>(name, at) != 1) continue;
            size_t next = at + 4;
            for (uint64_t* number : {&entry.length, &entry.packedLength, &entry.place}) {
                if (*number == UINT32_MAX) *number = NumberAt<uint64_t>(name, std::exchange(next, next + 8));
            }
        }
        entry.place += before;
        place += record.size() + name.size() + NumberAt<uint16_t>(record, 32);
        name.resize(nameLength);
        if (entries_.try_emplace(name, entry).second) names_.push_back(std::move(name));
    }
}

std::unique_ptr<Source> ZipReader::Open(const std::string& name) const {
    auto entry = entries_.find(name);
    if (entry == entries_.end()) throw Error(path_ + " has no entry " + name);
    return std::make_unique<EntrySource>(file_, entry->second, name);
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
