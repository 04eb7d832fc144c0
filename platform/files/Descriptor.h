// An open file descriptor of the operating system, closed on destruction.
#pragma once
#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>

#include "files/DiskError.h"

namespace Vantrel::Files {

// Throws an error with the path and what errno says: a DiskError if the disk is to blame.
[[noreturn]] inline void FailWithErrno(const char* what, const std::string& path) {
    int code = errno;
    std::string message = std::string(what) + " " + path + ": " + std::generic_category().message(code);
    if (DiskError::IsMeantBy(code)) throw DiskError(message);
    throw Error(message);
}

class Descriptor {
public:
    explicit Descriptor(int number = -1) : number_(number) {}
    Descriptor(const std::string& path, int flags, mode_t mode = 0) : number_(open(path.c_str(), flags | O_CLOEXEC, mode)) {}
    Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    Descriptor& operator=(Descriptor&& other) noexcept {
        std::swap(number_, other.number_);
        return *this;
    }
    ~Descriptor() {
        if (IsOpen()) close(number_);
    }

    bool IsOpen() const { return number_ >= 0; }
    int Number() const { return number_; }

    // Returns the number of bytes read, 0 at the end. The path is for error messages.
    size_t Read(char* into, size_t most, const std::string& path) const {
        ssize_t got;
        do got = read(number_, into, most);
        while (got < 0 && errno == EINTR);
        if (got < 0) FailWithErrno("Cannot read", path);
        return static_cast<size_t>(got);
    }
    void Write(std::string_view bytes, const std::string& path) const {
        while (!bytes.empty()) {
            ssize_t written = write(number_, bytes.data(), bytes.size());
            if (written < 0 && errno != EINTR) FailWithErrno("Cannot write", path);
            if (written > 0) bytes.remove_prefix(static_cast<size_t>(written));
        }
    }

private:
    int number_;
};

}  // namespace Vantrel::Files
