// A file that grows piece by piece under a temporary name, and gets its own in one step when all of it is there: for what is
// too large to be held in memory, or whose name follows from its content.
//
//     NewFile file(folder);
//     file.Write(piece);
//     file.MoveTo(folder + "/name");
//
// Without the last step it leaves nothing. Any thread may hold one.
#pragma once
#include "files/Descriptor.h"
#include "files/Files.h"

namespace Vantrel::Files {

class NewFile {
public:
    // For a place in this folder, or below it. Both are made when they are missing. The rights are the user's alone, unless the
    // file is one for others.
    explicit NewFile(const std::string& folder, int rights = 0600);
    ~NewFile();
    NewFile(const NewFile&) = delete;

    void Write(std::string_view bytes) { file_.Write(bytes, temporary_); }
    // Replaces what is there.
    void MoveTo(const std::string& path, Flush flush = Flush::Later);

private:
    std::string temporary_;  // empty once it is in its place
    Descriptor file_;
};

}  // namespace Vantrel::Files
