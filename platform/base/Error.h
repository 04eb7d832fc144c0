// The program's ordinary errors, and cancellation, which is not an error.
#pragma once
#include <array>
#include <stdexcept>
#include <string>

namespace Vantrel {

// An error whose message may be shown or logged, for everything that can go wrong with data, files and peers.
struct Error : std::runtime_error {
    explicit Error(const std::string& message);

    // For the log only: what was being accessed, such as the address of a request, never with a secret; and the return
    // addresses of the calls that led here, innermost first, then null.
    std::string subject;
    std::array<void*, 16> calls{};
};

// Thrown when a null handle is followed or an array is read past its end: unchecked data must never become a crash.
struct NullError : Error {
    explicit NullError(const char* what) : Error(std::string("Null: ") + what) {}
};
struct RangeError : Error {
    explicit RangeError(const std::string& what) : Error("Out of range: " + what) {}
};

// Thrown by a cancelled wait. It is no std::exception, so that no general handler takes it for an error and shows it.
struct Cancelled {};

}  // namespace Vantrel
