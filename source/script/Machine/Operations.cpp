#include "Machine/Operations.h"

namespace Vantrel::Runtimes::Script::Operations {

// Faster than std::fmod, which divides bit by bit, and just as exact for quotients below 2^28.
float Rem(float a, float b) {
    double quotient = std::trunc(double{a} / double{b});
    if (quotient == 0) return a;
    if (!(std::fabs(quotient) < 0x1p28)) return std::fmod(a, b);
    double rest = double{a} - quotient * double{b};
    if (rest * a < 0) rest += std::copysign(double{b}, a);  // the quotient was rounded up
    return std::copysign(static_cast<float>(rest), a);
}

float Power(float a, float b) {
    if (a != a || b != b || (a == -1 && std::isinf(b))) return std::numeric_limits<float>::quiet_NaN();
    double power = b == 2 ? double{a} * a : std::pow(double{a}, double{b});
    return static_cast<float>(power == 0 ? 0 : power);  // never -0
}

float Random(Context& context, float min, float max) {
    float fraction = std::bit_cast<float>(0x3F800000u | context.NextRandom() >> 9) - 1;
    return (max - min) * fraction + min;
}

float RandomInteger(Context& context, int min, int max) {
    uint64_t range = static_cast<uint32_t>(max - min);
    return static_cast<float>(min + static_cast<int>(range * context.NextRandom() >> 32));
}

void Copy(Context& context, Slot from, int fromIndex, Slot to, int toIndex, int count) {
    if (Allowance::IsUsedUp()) return;  // the machine checks this only at jumps, and copying can take hours without one
    const BlockView &source = context.View(from.number), &target = context.View(to.number);
    // The sum wraps around like all index arithmetic of scripts. If it does, the end lies before the first value.
    int64_t first = std::max(toIndex, 0), end = std::min<int64_t>(toIndex + count, target.writable);
    if (count <= 0 || end <= first) return;
    // Values without a source become 0.
    int64_t shift = int64_t{fromIndex} - toIndex;
    int64_t copyBegin = std::clamp(-shift, first, end), copyEnd = std::clamp(source.readable - shift, copyBegin, end);
    if (copyBegin < copyEnd) {
        std::memmove(target.values + copyBegin, source.values + copyBegin + shift, (copyEnd - copyBegin) * sizeof(float));
    }
    std::fill(target.values + first, target.values + copyBegin, 0.0f);
    std::fill(target.values + copyEnd, target.values + end, 0.0f);
    if (to.number == context.despawnSlot && target.values[0] != 0) context.commands->needDespawn = true;
}

void StackEnter(Context& context, int size) {
    int frame = GetPointer(context, Top) + 1;
    SetPointer(context, Top, frame);
    StackSet(context, 0, StackGetFramePointer(context));
    SetPointer(context, Frame, frame);
    StackGrow(context, size);
}

void StackLeave(Context& context) {
    SetPointer(context, Top, GetPointer(context, Frame));
    SetPointer(context, Frame, ToInt(StackGet(context, 0)));
    StackGrow(context, -1);
}

// Counts the entries of a stream whose keys are below the given one, or up to it if that is included. Counts none for NaN.
struct StreamSearch {
    StreamSearch(Context& context, float id, float key, bool isInclusive) {
        auto found = context.state->streams.find(id);
        if (found == context.state->streams.end()) return;
        entries = found->second;
        auto isBefore = [&](const auto& entry) { return isInclusive ? entry.first <= key : entry.first < key; };
        count = std::ranges::partition_point(entries, isBefore) - entries.begin();
    }
    std::span<const std::pair<float, float>> entries;
    size_t count = 0;
};

float StreamHas(Context& context, float id, float key) {
    StreamSearch search(context, id, key, true);
    return search.count && search.entries[search.count - 1].first == key;
}

float StreamGetPreviousKey(Context& context, float id, float key) {
    StreamSearch search(context, id, key, false);
    return search.count ? search.entries[search.count - 1].first : key;
}

float StreamGetNextKey(Context& context, float id, float key) {
    StreamSearch search(context, id, key, true);
    return search.count < search.entries.size() ? search.entries[search.count].first : key;
}

float StreamGetValue(Context& context, float id, float key) {
    StreamSearch search(context, id, key, true);
    if (search.entries.empty()) return 0;
    if (search.count == 0) return search.entries.front().second;
    auto [fromKey, from] = search.entries[search.count - 1];
    if (search.count == search.entries.size() || key == fromKey) return from;
    auto [toKey, to] = search.entries[search.count];
    return from + (key - fromKey) / (toKey - fromKey) * (to - from);
}

float Judge(float source, float target, float min1, float max1, float min2, float max2, float min3, float max3) {
    float difference = source - target;
    if (min1 <= difference && difference <= max1) return 1;
    if (min2 <= difference && difference <= max2) return 2;
    if (min3 <= difference && difference <= max3) return 3;
    return 0;
}

}  // namespace Vantrel::Runtimes::Script::Operations
