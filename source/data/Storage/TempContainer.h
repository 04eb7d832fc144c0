// A folder for the files of one piece of work, deleted with this object. If it cannot be created at once, as on a full disk,
// the first write into it creates it.
#pragma once
#include <string>
#include <string_view>

namespace Vantrel {

class TempContainer {
public:
    TempContainer();
    TempContainer(const TempContainer&) = delete;
    ~TempContainer();

    std::string GetPath(std::string_view fileName) const { return path_ + '/' + std::string(fileName); }

    // Deletes what earlier runs have left behind. Only for start-up, before any TempContainer exists.
    static void ClearAll();

private:
    std::string path_;
};

}  // namespace Vantrel
