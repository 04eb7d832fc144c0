#include "process/Process.h"

#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>

#include <csignal>

extern char** environ;

namespace Vantrel {

Process::Process(const std::vector<std::string>& arguments, Errors errors, Life life) : life_(life) {
    bool isChild = life == Life::AsChild;
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) Files::FailWithErrno("Cannot start", arguments.at(0));
    output_ = Files::Descriptor(ends[0]);
    Files::Descriptor writeEnd(ends[1]);

    posix_spawn_file_actions_t fileActions;
    posix_spawn_file_actions_init(&fileActions);
    posix_spawn_file_actions_addopen(&fileActions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    if (isChild) posix_spawn_file_actions_adddup2(&fileActions, writeEnd.Number(), STDOUT_FILENO);
    else posix_spawn_file_actions_addopen(&fileActions, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    if (errors == Errors::MixIn) posix_spawn_file_actions_adddup2(&fileActions, writeEnd.Number(), STDERR_FILENO);
    else posix_spawn_file_actions_addopen(&fileActions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addclosefrom_np(&fileActions, 3);  // a connection would stay open as long as the child runs

    // A child keeps running when it exceeds a soft limit of processor time. SIGXCPU is blocked, not ignored, since programs
    // install their own handlers. A closed pipe ends the child, even if this program ignores SIGPIPE.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t blocked, reset;
    sigemptyset(&blocked);
    sigaddset(&blocked, SIGXCPU);
    sigemptyset(&reset);
    sigaddset(&reset, SIGPIPE);
    posix_spawnattr_setsigmask(&attributes, &blocked);
    posix_spawnattr_setsigdefault(&attributes, &reset);
    int session = isChild ? 0 : POSIX_SPAWN_SETSID;
    posix_spawnattr_setflags(&attributes, static_cast<short>(POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | session));

    std::vector<char*> pointers;
    for (auto& argument : arguments) pointers.push_back(const_cast<char*>(argument.c_str()));
    pointers.push_back(nullptr);
    int error = posix_spawnp(&id_, pointers[0], &fileActions, &attributes, pointers.data(), environ);
    posix_spawn_file_actions_destroy(&fileActions);
    posix_spawnattr_destroy(&attributes);
    if (error != 0) {
        id_ = -1;
        if (error == ENOENT) throw MissingProgram(arguments[0]);
        errno = error;
        Files::FailWithErrno("Cannot start", arguments[0]);
    }
}

std::string Process::ReadArrived() const {
    std::string arrived;
    char bytes[4096];
    pollfd waiting{output_.Number(), POLLIN, 0};
    while (poll(&waiting, 1, 0) == 1) {
        size_t got = Read(bytes, sizeof bytes);
        if (got == 0) break;
        arrived.append(bytes, got);
    }
    return arrived;
}

std::optional<int> Process::Reap(int options) {
    int status = 0;
    pid_t reaped;
    do reaped = exitCode_ ? 0 : waitpid(id_, &status, options);
    while (reaped < 0 && errno == EINTR);
    if (reaped != 0) exitCode_ = reaped == id_ && WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return exitCode_;
}

std::optional<int> Process::ExitCode() { return Reap(WNOHANG); }
int Process::Wait() { return *Reap(0); }

void Process::Kill() {
    if (id_ < 0 || ExitCode()) return;
    kill(id_, SIGKILL);
    Wait();
}

}  // namespace Vantrel
