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
    virtual int64_t Length() const = 0;  // as stated; there may be fewer bytes, never more
    // Reads at most this many bytes and returns their number, 0 at the end.
    virtual size_t Read(char* into, size_t most) = 0;
};

class Sink {
public:
    virtual ~Sink() = default;  // closes it if still open, but ignores errors
    virtual void Write(std::string_view bytes) = 0;
    virtual void Close() = 0;
};

std::unique_ptr<Source> OpenFile(const std::string& path);
// Empties an existing file first.
std::unique_ptr<Sink> CreateFile(const std::string& path);

}  // namespace Vantrel::Files
