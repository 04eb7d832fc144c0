#include "base/Limits.h"

namespace Vantrel {

std::string Limit::Refusal(int64_t count) const {
    return std::string("Too many ") + of + ": " + std::to_string(count) + ", where " + std::to_string(most) + " are allowed";
}

void Limit::Check(int64_t count) const {
    if (!Allows(count)) throw Excess(*this, count);
}

}  // namespace Vantrel
