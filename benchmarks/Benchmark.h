// Measures how fast something is, compared with something known. Written by hand because the contenders must take turns: a
// machine that is busy elsewhere slows all of them down alike, so the ratio holds even if the times do not.
//
//     static const Benchmark counting("scripts/counting", [](Race& race) {
//         Machine machine;
//         race.Run([&] { machine.Count(); }, {{"lua5.4", [&] { ... }}, {"native", [&] { ... }}});
//     });
//
// prints a line "scripts/counting lua5.4 3.94" for each peer: its time over ours.
#pragma once
#include <functional>
#include <string>
#include <vector>

namespace Vantrel::Benchmarks {

struct Peer {
    Peer(std::string name, std::function<void()> run) : name(std::move(name)), run(std::move(run)) {}
    Peer(std::string name, double seconds) : name(std::move(name)), seconds(seconds) {}  // a time limit to keep

    std::string name;
    std::function<void()> run;
    double seconds = 0;
};

class Race {
public:
    explicit Race(const char* name) : name_(name) {}
    void Run(const std::function<void()>& ours, std::vector<Peer> peers) const;
    // Measures whether the time grows only linearly with the size: the peer does work of the given size ten times, and we do
    // ten times as much once. A ratio of 1 is linear; work on content from outside stays above 0.6.
    void Grow(int size, const std::function<std::function<void()>(int size)>& prepare) const;

private:
    const char* name_;
};

// Declares a benchmark; ./bench runs those whose name holds the given text.
struct Benchmark {
    Benchmark(const char* name, void (*run)(Race& race));
};

// Keeps a result from being optimised away.
template <class T> void Keep(const T& value) { asm volatile("" : : "r,m"(value) : "memory"); }

// How often this thread has allocated memory so far, for code that must not.
long Allocations();

}  // namespace Vantrel::Benchmarks
