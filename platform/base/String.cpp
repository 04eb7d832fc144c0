#include "base/String.h"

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
    if (buffer_ && buffer_->handles.fetch_sub(1, std::memory_order_acq_rel) == 1) {
        buffer_->~Buffer();
        ::operator delete(buffer_);
    }
}

}  // namespace Vantrel
