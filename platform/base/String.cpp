#include "base/String.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace Vantrel {

String::String(std::string_view text) {
    void* memory = ::operator new(sizeof(Buffer) + text.size() + 1);
    buffer_ = new (memory) Buffer{1, text.size()};
    if (!text.empty()) std::memcpy(buffer_->Characters(), text.data(), text.size());
    buffer_->Characters()[text.size()] = 0;
}

void String::Release() noexcept {
    if (buffer_->handles.fetch_sub(1, std::memory_order_acq_rel) == 1) {
        buffer_->~Buffer();
        ::operator delete(buffer_);
    }
}

bool String::IsBlank() const noexcept {
    static constexpr std::string_view Blanks[] = {" ", "\t", "\n", "\v", "\f", "\r", "\u0085", "\u00a0", "\u1680", "\u2000",
        "\u2001", "\u2002", "\u2003", "\u2004", "\u2005", "\u2006", "\u2007", "\u2008", "\u2009", "\u200a", "\u2028", "\u2029",
        "\u202f", "\u205f", "\u3000"};
    std::string_view rest = ViewOrEmpty();
    while (!rest.empty()) {
        auto blank = std::ranges::find_if(Blanks, [&](auto character) { return rest.starts_with(character); });
        if (blank == std::end(Blanks)) return false;
        rest.remove_prefix(blank->size());
    }
    return true;
}

}  // namespace Vantrel
