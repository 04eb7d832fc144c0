// A folder for the files of one piece of work, gone when the work is. On a full disk it is made by whoever first writes there.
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

    // Removes what earlier runs have left. Only for the start, before anything uses a folder.
    static void ClearAll();

private:
    std::string path_;
};

}  // namespace Vantrel
