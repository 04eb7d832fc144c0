// Another program, started as a child with a list of arguments, without a shell. It gets no input, and its output can
// be read here. Destroying the object kills the child and waits for its end.
#pragma once
#include <sys/types.h>

#include <optional>
#include <string>
#include <vector>

#include "files/Descriptor.h"

namespace Vantrel {

// Thrown when a program is not installed.
struct MissingProgram : Error {
    explicit MissingProgram(const std::string& program)
        : Error("Cannot start " + program + ": it is missing"), name(program) {}
    std::string name;
};

class Process {
public:
    enum class Errors { Drop, MixIn };  // what the child writes to its error stream
    // A program OnItsOwn goes on after the object is destroyed, and its output is lost.
    enum class Life { AsChild, OnItsOwn };

    // The first argument is the program, looked up along the search path. Fails when it cannot be started.
    explicit Process(const std::vector<std::string>& arguments, Errors errors = Errors::Drop, Life life = Life::AsChild);
    Process(const Process&) = delete;
    ~Process() {
        if (life_ == Life::AsChild) Kill();
    }

    pid_t Id() const { return id_; }
    // Waits for output and returns its number of bytes; 0 when the child has closed its output.
    size_t Read(char* into, size_t most) const { return output_.Read(into, most, "the output of a program"); }
    // The output that has arrived so far, without waiting.
    std::string ReadArrived() const;

    // The child's exit code, without waiting: nothing while it runs, -1 if it was killed.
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
