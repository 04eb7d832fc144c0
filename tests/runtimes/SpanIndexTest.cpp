#include "Running/SpanIndex.h"

#include <gmock/gmock.h>

#include <random>

using Vantrel::Runtimes::SpanIndex;

TEST(SpanIndexTest, FindsWhatASearchThroughAllWould) {
    constexpr float None = std::numeric_limits<float>::quiet_NaN(), Ever = std::numeric_limits<float>::infinity();
    std::mt19937 chance(7);
    for (int count = 0; count < 200; ++count) {
        std::vector<SpanIndex::Span> spans;
        for (int i = 0; i < count; ++i) {
            auto from = static_cast<float>(chance() % 50), length = static_cast<float>(chance() % 8 * (chance() % 8));
            spans.push_back({from, from + length});
        }
        if (count > 3) spans[0] = {-Ever, 9}, spans[1] = {20, Ever}, spans[2] = {None, 30}, spans[3] = {3, None};
        SpanIndex index(spans);
        for (float first : {-5.0f, 0.0f, 8.5f, 9.0f, 25.0f, 49.0f, 200.0f, None}) {
            float last = first + static_cast<float>(chance() % 3);
            std::vector<uint32_t> found, all;
            index.Find(first, last, [&](uint32_t place) { found.push_back(place); });
            EXPECT_TRUE(std::ranges::is_sorted(found, {}, [&](uint32_t place) { return spans[place].from; }));
            for (uint32_t place = 0; place < spans.size(); ++place) {
                auto [from, to] = spans[place];
                if (from < to && from <= last && to > first) all.push_back(place);
            }
            EXPECT_THAT(found, testing::UnorderedElementsAreArray(all));
        }
    }
}
