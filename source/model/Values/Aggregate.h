// Mean, deviation and extremes of samples that come one by one.
#pragma once
#include <cmath>
#include <limits>

namespace Vantrel {

struct Aggregate {
    int count = 0;
    float mean = 0;
    float m2 = 0;  // the sum of the squared distances from the mean
    float min = std::numeric_limits<float>::infinity(), max = -std::numeric_limits<float>::infinity();

    // A NaN counts and spoils the mean, but does not affect the extremes.
    void Update(float sample) {
        float distance = sample - mean;
        mean += distance / static_cast<float>(++count);
        m2 += distance * (sample - mean);
        if (sample <= min) min = sample;
        if (sample >= max) max = sample;
    }
    float StDev() const { return count > 1 ? std::sqrt(m2 / static_cast<float>(count)) : 0; }
    bool operator==(const Aggregate&) const = default;
};

}  // namespace Vantrel
