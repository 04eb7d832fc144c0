#include "Benchmark.h"

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <new>

static thread_local long allocations = 0;

void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace Vantrel::Benchmarks {

long Allocations() { return allocations; }

using Clock = std::chrono::steady_clock;

static std::map<std::string, void (*)(Race&)>& Registry() {
    static std::map<std::string, void (*)(Race&)> all;
    return all;
}

Benchmark::Benchmark(const char* name, void (*run)(Race& race)) { Registry()[name] = run; }

void Race::Run(const std::function<void()>& ours, std::vector<Peer> peers) const {
    peers.insert(peers.begin(), Peer("", ours));
    auto time = [](const Peer& contender, int times) {
        auto start = Clock::now();
        for (int i = 0; i < times; ++i) contender.run();
        return std::chrono::duration<double>(Clock::now() - start).count() / times;
    };
    std::vector<int> times;  // short work runs several times in a turn, so that the clock can measure it
    std::vector<double> best;
    for (const Peer& contender : peers) {
        best.push_back(contender.run ? time(contender, 1) : contender.seconds);
        times.push_back(static_cast<int>(std::clamp(0.01 / best.back(), 1.0, 1e6)));
    }
    auto start = Clock::now();
    for (int turn = 0; turn < 5 || (turn < 50 && Clock::now() - start < std::chrono::seconds(2)); ++turn) {
        for (size_t i = 0; i < peers.size(); ++i) {
            if (peers[i].run) best[i] = std::min(best[i], time(peers[i], times[i]));
        }
    }
    for (size_t i = 1; i < peers.size(); ++i) std::printf("%s %s %.2f\n", name_, peers[i].name.c_str(), best[i] / best[0]);
    std::fflush(stdout);
}

void Race::Grow(int size, const std::function<std::function<void()>(int size)>& prepare) const {
    auto little = prepare(size), much = prepare(10 * size);
    Run(much, {{"linear", [&] {
        for (int i = 0; i < 10; ++i) little();
    }}});
}

}  // namespace Vantrel::Benchmarks

int main(int count, char** arguments) {
    std::string_view filter = count > 1 ? arguments[1] : "";
    for (const auto& [name, run] : Vantrel::Benchmarks::Registry()) {
        if (!name.contains(filter)) continue;
        if (fork() == 0) {  // like tests, each runs in a process of its own, so that none sees what another left behind
            Vantrel::Benchmarks::Race race(name.c_str());
            run(race);
            return 0;
        }
        int status = 1;  // remains if fork fails
        wait(&status);
        if (status != 0) {
            std::fprintf(stderr, "%s has failed\n", name.c_str());
            return 1;
        }
    }
}
