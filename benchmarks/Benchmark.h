// How fast something is, against something known. Written by hand because the contenders must take turns: on a machine
// that is busy elsewhere each has the same luck, and the ratio holds where the times do not.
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
    Peer(std::string name, double seconds) : name(std::move(name)), seconds(seconds) {}  // a limit to keep

    std::string name;
    std::function<void()> run;
    double seconds = 0;
};

class Race {
public:
    explicit Race(const char* name) : name_(name) {}
    void Run(const std::function<void()>& ours, std::vector<Peer> peers) const;
    // Whether work grows with its size and no faster: the peer does work of the given size ten times, against once ten times
    // as much. A ratio of 1 is linear; the work for what comes from outside never falls below 0.6.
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

// How often this thread has allocated memory so far, for what must not.
long Allocations();

}  // namespace Vantrel::Benchmarks
