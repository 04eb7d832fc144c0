// Immutable, shared, nullable UTF-8 text for data records. Null and empty mean different things all over this system.
#pragma once
#include <atomic>
#include <compare>
#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "base/Error.h"

namespace Vantrel {

// Cheap to copy (one pointer) and safe to hand to other threads. Reading a null text throws a NullError.
class String {
public:
    String() noexcept = default;
    String(std::nullptr_t) noexcept {}
    String(std::string_view text);
    String(const std::string& text) : String(std::string_view(text)) {}
    String(const char* text) : String(text ? String(std::string_view(text)) : String()) {}
    String(const String& other) noexcept : buffer_(other.buffer_) { Hold(); }
    String(String&& other) noexcept : buffer_(std::exchange(other.buffer_, nullptr)) {}
    ~String() {
        if (buffer_) Release();
    }
    String& operator=(String other) noexcept {
        std::swap(buffer_, other.buffer_);
        return *this;
    }

    bool IsNull() const noexcept { return !buffer_; }
    bool IsNullOrEmpty() const noexcept { return !buffer_ || buffer_->size == 0; }
    // Null, empty, or nothing but white space.
    bool IsBlank() const noexcept;

    std::string_view View() const {
        if (!buffer_) throw NullError("text");
        return {buffer_->Characters(), buffer_->size};
    }
    // The text, or the empty text for null.
    std::string_view ViewOrEmpty() const noexcept {
        return buffer_ ? std::string_view(buffer_->Characters(), buffer_->size) : std::string_view();
    }
    operator std::string_view() const { return View(); }
    std::string ToStd() const { return std::string(View()); }
    // Ends in a zero byte, for C interfaces.
    const char* Data() const { return View().data(); }
    size_t Size() const { return View().size(); }
    bool IsEmpty() const { return View().empty(); }
    char operator[](size_t index) const {
        if (index >= Size()) throw RangeError("text index");
        return buffer_->Characters()[index];
    }

    // Null equals only null, and sorts first.
    friend bool operator==(const String& a, const String& b) noexcept {
        return a.buffer_ == b.buffer_ || (a.buffer_ && b.buffer_ && a.ViewOrEmpty() == b.ViewOrEmpty());
    }
    friend std::strong_ordering operator<=>(const String& a, const String& b) noexcept {
        if (a.IsNull() || b.IsNull()) return b.IsNull() <=> a.IsNull();
        return a.ViewOrEmpty() <=> b.ViewOrEmpty();
    }
    friend bool operator==(const String& a, std::string_view b) noexcept { return a.buffer_ && a.ViewOrEmpty() == b; }
    friend bool operator==(const String& a, const std::string& b) noexcept { return a == std::string_view(b); }
    friend bool operator==(const String& a, const char* b) noexcept { return a == String(b); }
    friend bool operator==(const String& a, std::nullptr_t) noexcept { return a.IsNull(); }

private:
    struct Buffer {
        std::atomic<int> handles;
        size_t size;
        char* Characters() { return reinterpret_cast<char*>(this + 1); }
    };
    Buffer* buffer_ = nullptr;

    void Hold() const noexcept {
        if (buffer_) buffer_->handles.fetch_add(1, std::memory_order_relaxed);
    }
    void Release() noexcept;
};

// Joins texts; a null text counts as empty.
template <std::convertible_to<std::string_view>... Parts> String Join(const Parts&... parts) {
    auto view = []<class T>(const T& part) -> std::string_view {
        if constexpr (std::same_as<T, String>) return part.ViewOrEmpty();
        else return part;
    };
    std::string joined;
    joined.reserve((view(parts).size() + ... + 0));
    (joined.append(view(parts)), ...);
    return String(joined);
}

}  // namespace Vantrel

template <> struct std::hash<Vantrel::String> {
    size_t operator()(const Vantrel::String& text) const noexcept {
        return text.IsNull() ? 0 : std::hash<std::string_view>()(text.ViewOrEmpty());
    }
};
