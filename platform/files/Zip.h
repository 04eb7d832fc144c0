// ZIP archives: packages of items, and the sounds of an effect.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "files/Descriptor.h"
#include "files/Stream.h"

namespace Vantrel::Files {

// An archive opened for reading. Several entries can be read at once, on any thread, even after the reader is destroyed.
class ZipReader {
public:
    explicit ZipReader(const std::string& path);

    // In the archive's order. Of several entries of one name, the first counts.
    const std::vector<std::string>& Names() const { return names_; }
    bool Has(const std::string& name) const { return entries_.contains(name); }
    // Fails when there is no entry of exactly this name.
    std::unique_ptr<Source> Open(const std::string& name) const;
    std::string Read(const std::string& name, size_t limit = size_t(1) << 30) const;

private:
    class EntrySource;
    // As the archive's directory states it. `place` is where the entry begins in the file.
    struct Entry {
        uint64_t packedLength, length, place;
        uint32_t crc;
        uint16_t flags, method;
    };
    void ReadDirectory();

    std::string path_;
    Descriptor file_;
    std::vector<std::string> names_;
    std::unordered_map<std::string, Entry> entries_;
};

// An archive that is being written; it can be read only after Close.
class ZipWriter {
public:
    // Fails if the file already exists.
    explicit ZipWriter(const std::string& path);
    ~ZipWriter();

    // One entry at a time, and each name once. An entry is held in memory, compressed, and added to the archive when it
    // is closed; one that is destroyed without that leaves nothing there. If an entry cannot be written, a part of it may
    // be in the archive: from then on, adding more fails, and so does Close.
    std::unique_ptr<Sink> Add(const std::string& name);
    void Add(const std::string& name, std::string_view bytes);
    void Close();

private:
    class Packer;
    class Entry;

    std::unique_ptr<Packer> packer_;
    void* archive_ = nullptr;
    bool isBroken_ = false;
};

}  // namespace Vantrel::Files
