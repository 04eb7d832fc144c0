// Runs work in a child process and kills it at random moments. Everything that the work had reported before must still be on
// the disk. VANTREL_KILLS sets the number of kills: 15 are enough for every change, a few hundred are worth a run by hand
// now and then.
#pragma once
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <functional>
#include <random>
#include <string>

#include "base/Workers.h"

namespace Vantrel {

using Report = std::function<void(const std::string& line)>;

// `work` runs until it is killed. `check` gets each line that it has reported.
inline void KillAgainAndAgain(
    const std::function<void(int round, const Report&)>& work, const std::function<void(const std::string&)>& check) {
    const char* wanted = std::getenv("VANTREL_KILLS");
    std::mt19937 random(1);
    Workers::Stop();  // threads don't survive a fork
    for (int round = 0, rounds = wanted ? std::atoi(wanted) : 15; round < rounds; ++round) {
        int ends[2];
        if (pipe(ends) != 0) std::abort();
        pid_t child = fork();
        if (child == 0) {
            work(round, [&](const std::string& line) {
                std::string text = line + "\n";
                if (write(ends[1], text.data(), text.size()) < 0) _exit(1);
            });
            _exit(0);
        }
        close(ends[1]);
        pollfd first{ends[0], POLLIN, 0};
        poll(&first, 1, -1);
        usleep(static_cast<useconds_t>(random() % 30'000));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        std::string reported;
        char piece[4096];
        for (ssize_t got; (got = read(ends[0], piece, sizeof piece)) > 0;)
            reported.append(piece, static_cast<size_t>(got));
        close(ends[0]);
        for (size_t start = 0, end; (end = reported.find('\n', start)) != std::string::npos; start = end + 1) {
            check(reported.substr(start, end - start));
        }
    }
}

}  // namespace Vantrel
