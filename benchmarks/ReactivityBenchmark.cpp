#include "Benchmark.h"
#include "Reactivity/ReactivityUtils.h"

using namespace Vantrel;
using namespace Vantrel::Benchmarks;

// Settings and screens change values in every frame, and each has its watchers.
static const Benchmark setting("reactivity/set-with-10-effects", [](Race& race) {
    Ref<int> value{0};
    int sum = 0;
    for (int i = 0; i < 10; ++i) Watch(value, [&sum](int now) { sum += now; });
    auto set = [&] { value.Set(value.Get() + 1); };

    set();
    long before = Allocations();
    set();
    if (Allocations() != before) throw Error("Setting a value allocates memory");
    race.Run(set, {{"limit", 100e-9}});
    Keep(sum);
});
