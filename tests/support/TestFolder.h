// A temporary data folder for a test or the gallery: the program keeps everything there while this exists.
#pragma once
#include <filesystem>
#include <string>

#include "files/BackgroundWrites.h"
#include "files/DataFolder.h"

namespace Vantrel {

class TestFolder {
public:
    TestFolder() {
        std::string pattern = (std::filesystem::temp_directory_path() / "vantrel-test-XXXXXX").string();
        if (!mkdtemp(pattern.data())) throw Error("Cannot create a folder for the test");
        Files::DataFolder::Set(path_ = pattern);
    }
    TestFolder(const TestFolder&) = delete;
    ~TestFolder() {
        Files::FinishWrites();
        Files::DataFolder::Set(before_);
        // Work that has just been cancelled may still write a file during the removal, so this tries again.
        std::error_code error;
        for (int tries = 0; tries < 100 && std::filesystem::exists(path_); ++tries) std::filesystem::remove_all(path_, error);
    }

    std::string operator/(std::string_view below) const { return path_ + "/" + std::string(below); }

private:
    std::string before_ = Files::DataFolder::Path();
    std::string path_;
};

}  // namespace Vantrel
