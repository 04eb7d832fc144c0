#include "Stats/Graphs.h"

#include "Assets/Screen.h"
#include "Values/Aggregate.h"
#include "base/Numbers.h"
#include "draw/Texture.h"

namespace Vantrel::Runtimes::Graphs {

constexpr float Infinity = std::numeric_limits<float>::infinity();

// ---- Samples ----

float GetHeight(float judgment) {
    return judgment == Stats::Perfect ? 1 : judgment == Stats::Great ? 0.7f : judgment == Stats::Good ? 0.4f : 0.1f;
}
float GetAccuracyHeight(float accuracy) { return (accuracy + 0.1f) / 0.2f; }

Samples OfJudgments(std::span<const InputResult> inputs, int count) {
    Samples samples(count, {0, -Infinity});
    for (size_t i = 0; i < std::min(inputs.size(), samples.size()); ++i) samples[i].upper = GetHeight(inputs[i].judgment);
    return samples;
}

Samples OfAccuracies(std::span<const InputResult> inputs, int count) {
    Samples samples(count, {Infinity, -Infinity});
    for (size_t i = 0; i < std::min(inputs.size(), samples.size()); ++i) {
        if (!IsHit(inputs[i].judgment)) continue;
        float height = GetAccuracyHeight(inputs[i].accuracy);
        samples[i] = std::isnan(height) ? Sample{0.5f, 0.5f} : Sample{std::min(height, 0.5f), std::max(height, 0.5f)};
    }
    return samples;
}

namespace {

// Adds a bell curve around `place`; `step` is the distance between two samples, in standard deviations. From the middle
// outwards, each height follows from the last by two multiplications, which makes thousands of bells cheap.
void AddBell(std::vector<double>& densities, double place, double step) {
    auto last = std::ssize(densities) - 1;
    auto middle = static_cast<long>(std::clamp(place, 0.0, static_cast<double>(last)));
    auto walk = [&](long from, long direction) {
        double x = (static_cast<double>(from) - place) * step, d = step * static_cast<double>(direction);
        double height = std::exp(-x * x / 2), ratio = std::exp(-x * d - d * d / 2), ratioChange = std::exp(-d * d);
        for (long i = from; i >= 0 && i <= last && height > std::numeric_limits<float>::denorm_min(); i += direction) {
            densities[static_cast<size_t>(i)] += height;
            height *= ratio;
            ratio *= ratioChange;
        }
    };
    walk(middle, -1);
    walk(middle + 1, 1);
}

}  // namespace

Samples OfBucket(std::span<const InputResult> inputs, Bucket bucket, int count) {
    std::vector<float> values;
    Aggregate spread;
    for (const InputResult& input : inputs) {
        if (input.bucket != static_cast<float>(bucket.index) || !std::isfinite(input.bucketValue)) continue;
        values.push_back(input.bucketValue);
        spread.Update(input.bucketValue);
    }
    // The width of the bells follows Silverman's rule.
    double range = bucket.max - bucket.min, deviation = spread.StDev() > 0 ? spread.StDev() : range / 10;
    double width = 1.06 * deviation * std::pow(static_cast<double>(values.size()), -0.2), pixel = range / (count - 1);
    width = std::max(width, std::abs(pixel));  // narrower bells could fall between two pixels
    std::vector<double> densities(count);
    if (pixel != 0 && std::isfinite(pixel)) {
        for (float value : values) AddBell(densities, (value - bucket.min) / pixel, pixel / width);
    }

    double most = densities.empty() ? 0 : std::ranges::max(densities);
    Samples samples(count);
    for (size_t i = 0; most > 0 && i < samples.size(); ++i) samples[i].upper = static_cast<float>(densities[i] / most);
    return samples;
}

// ---- The picture ----

Handle<Draw::Texture> CreateTexture() {
    int width = std::min(ToInt(Screen::Width()), 2048), height = std::min(ToInt(Screen::Height()) / 2, 512);
    return New<Draw::Texture>(std::max(width, 1), std::max(height, 1), Draw::PixelFormat::Coverage);
}

namespace {

// An edge of the band, as it rises or falls within one column of pixels.
struct Edge {
    float low, high;

    Edge(float left, float right, int height) {
        if (std::isnan(left)) left = right;
        if (std::isnan(right)) right = left;
        low = std::min(left, right) * static_cast<float>(height - 1);
        high = std::max(left, right) * static_cast<float>(height - 1);
    }
    void Reach(float place, int height) {
        place *= static_cast<float>(height - 1);
        low = std::isfinite(low) ? std::min(low, place) : place;  // beside a missed input, there is no edge yet
        high = std::isfinite(high) ? std::max(high, place) : place;
    }
    bool Crosses(float row) const { return row >= std::floor(low) && row < std::ceil(high); }
    // How much of the pixel in this row lies below the edge.
    float CoverageOf(float row) const {
        bool beginsHere = std::floor(low) == row, endsHere = std::ceil(high) - 1 == row;
        float rise = high - low;
        if (beginsHere && endsHere) return (low + high) / 2 - row;
        if (beginsHere) return 1 - (row + 1 - low) * (row + 1 - low) / (2 * rise);
        if (endsHere) return (high - row) * (high - row) / (2 * rise);
        return (high - row - 0.5f) / rise;
    }
};

struct Column {
    Edge lower, upper;

    float CoverageOf(float row) const {
        if (lower.Crosses(row)) return 1 - lower.CoverageOf(row);
        if (row >= std::ceil(lower.high) && row < std::floor(upper.low)) return 1;
        return upper.Crosses(row) ? upper.CoverageOf(row) : 0;
    }
};

Sample SampleAt(const Samples& samples, float fraction) {
    float index = static_cast<float>(samples.size() - 1) * fraction, whole = std::floor(index), part = index - whole;
    const Sample& from = samples[static_cast<size_t>(whole)];
    if (part == 0) return from;
    const Sample& to = samples[std::min(static_cast<size_t>(whole) + 1, samples.size() - 1)];
    return {from.lower + (to.lower - from.lower) * part, from.upper + (to.upper - from.upper) * part};
}

uint8_t ToByte(float coverage) {
    return std::isnan(coverage) ? 0 : static_cast<uint8_t>(std::nearbyint(std::clamp(coverage, 0.0f, 1.0f) * 255));
}

}  // namespace

void Fill(int width, int height, const Samples& samples, std::span<uint8_t> pixels) {
    std::ranges::fill(pixels, 0);
    if (samples.empty()) return;
    std::vector<Column> columns;
    Sample left = SampleAt(samples, 0);
    size_t next = 0;
    for (int i = 1; i <= width; ++i) {
        float end = static_cast<float>(i) / static_cast<float>(width);
        Sample right = SampleAt(samples, end);
        Column column{{left.lower, right.lower, height}, {left.upper, right.upper, height}};
        // With more samples than columns, one that lies between the two sides must not be lost: it may be the only miss.
        for (; static_cast<float>(next) < static_cast<float>(samples.size() - 1) * end; ++next) {
            if (!std::isfinite(samples[next].upper)) continue;
            column.lower.Reach(samples[next].lower, height);
            column.upper.Reach(samples[next].upper, height);
        }
        columns.push_back(column);
        left = right;
    }
    auto pixel = pixels.begin();
    for (int row = 0; row < height; ++row) {
        for (const Column& column : columns) *pixel++ = ToByte(column.CoverageOf(static_cast<float>(row)));
    }
}

}  // namespace Vantrel::Runtimes::Graphs
