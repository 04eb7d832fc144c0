#include "Benchmark.h"
#include "jobs/Jobs.h"

namespace Vantrel::Benchmarks {

static const Benchmark loops("jobs/4096-items", [](Race& race) {
    auto work = [](int i) {  // about 200 ns
        float value = static_cast<float>(i);
        for (int step = 0; step < 150; ++step) value = value * 0.999f + 1;
        Keep(value);
    };
    race.Run([&] { Jobs::ParallelFor(4096, work); }, {{"one-core", [&] {
        for (int i = 0; i < 4096; ++i) work(i);
    }}});
});

}  // namespace Vantrel::Benchmarks
