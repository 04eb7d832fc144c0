// A file that is written piece by piece under a temporary name, and moved to its own in one step when it is complete.
// For content that is too large for memory, or that determines the file's name.
//
//     NewFile file(folder);
//     file.Write(piece);
//     file.MoveTo(folder + "/name");
//
// Without the last step, nothing is left behind. Any thread may hold one.
#pragma once
#include "files/Descriptor.h"
#include "files/Files.h"

namespace Vantrel::Files {

class NewFile {
public:
    // For a place in this folder, or below it; missing folders are created. By default, only the user can read and
    // write the file.
    explicit NewFile(const std::string& folder, int rights = 0600);
    ~NewFile();
    NewFile(const NewFile&) = delete;

    void Write(std::string_view bytes) { file_.Write(bytes, temporary_); }
    // Replaces an existing file.
    void MoveTo(const std::string& path, Flush flush = Flush::Later);

private:
    std::string temporary_;  // empty after MoveTo
    Descriptor file_;
};

}  // namespace Vantrel::Files
