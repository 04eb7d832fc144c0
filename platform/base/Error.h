// The ordinary errors of the program, and cancellation, which is none of them.
#pragma once
#include <array>
#include <stdexcept>
#include <string>

namespace Vantrel {

// An error whose message may be shown or logged. Everything that can go wrong with data, files and peers is one.
struct Error : std::runtime_error {
    explicit Error(const std::string& message);

    // For the log alone: what was asked for when it failed, such as the address of a request, never with a secret; and the
    // places in the program that were being called, the innermost first, then null.
    std::string subject;
    std::array<void*, 16> calls{};
};

// Raised when a null handle is followed or an array is read past its end: unchecked data must never become a crash.
struct NullError : Error {
    explicit NullError(const char* what) : Error(std::string("Null: ") + what) {}
};
struct RangeError : Error {
    explicit RangeError(const std::string& what) : Error("Out of range: " + what) {}
};

// What a cancelled wait raises. It is no std::exception, so no general handler can take it for an error and show it.
struct Cancelled {};

}  // namespace Vantrel
