// Bytes that are read or written piece by piece, on whatever thread holds them: files, and entries of archives.
#pragma once
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Vantrel::Files {

class Source {
public:
    virtual ~Source() = default;
    virtual int64_t Length() const = 0;  // as stated; what comes may be less, never more
    // Reads up to so many bytes and gives their number: 0 at the end.
    virtual size_t Read(char* into, size_t most) = 0;
};

class Sink {
public:
    virtual ~Sink() = default;  // closes what is still open, without a word about errors
    virtual void Write(std::string_view bytes) = 0;
    virtual void Close() = 0;
};

std::unique_ptr<Source> OpenFile(const std::string& path);
// An existing file is replaced from its start.
std::unique_ptr<Sink> CreateFile(const std::string& path);

}  // namespace Vantrel::Files
