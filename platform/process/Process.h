// Another program, started as a child with a list of arguments: no shell ever sees them. It reads nothing, and what it
// writes can be read here. When the object goes, the child is killed and waited for.
#pragma once
#include <sys/types.h>

#include <optional>
#include <string>
#include <vector>

#include "files/Descriptor.h"

namespace Vantrel {

// Raised when a program is not installed.
struct MissingProgram : Error {
    explicit MissingProgram(const std::string& its) : Error("Cannot start " + its + ": it is missing"), name(its) {}
    std::string name;
};

class Process {
public:
    enum class Errors { Drop, MixIn };  // what the child writes to its error stream
    // One that is on its own goes on when the object goes, and what it writes is lost.
    enum class Life { AsChild, OnItsOwn };

    // The first argument is the program, looked up along the search path. Fails when it cannot be started.
    explicit Process(const std::vector<std::string>& arguments, Errors errors = Errors::Drop, Life life = Life::AsChild);
    Process(const Process&) = delete;
    ~Process() {
        if (life_ == Life::AsChild) Kill();
    }

    // Waits for bytes and gives their number; 0 when the child has closed its output.
    size_t Read(char* into, size_t most) const { return output_.Read(into, most, "the output of a program"); }
    // Whatever has come so far, without waiting.
    std::string ReadArrived() const;

    // The exit code when the child has ended, without waiting; a killed child gives -1.
    std::optional<int> ExitCode();
    int Wait();
    // Returns when the child is gone, so it writes nothing any more.
    void Kill();

private:
    std::optional<int> Reap(int options);

    const Life life_;
    pid_t id_ = -1;
    std::optional<int> exitCode_;
    Files::Descriptor output_;
};

}  // namespace Vantrel
