// A file picker that returns a test's choice, in place of the desktop's dialogue.
#pragma once
#include "files/DiskError.h"
#include "files/FilePicker.h"

namespace Vantrel {

struct ScriptedPicker : Files::FilePicker {
    std::string choice;
    bool isBusy = false, isAllowed = true;
    int openedSettings = 0;

    // Makes the program use a new picker of this kind from now on.
    static ScriptedPicker& Use() {
        auto picker = New<ScriptedPicker>();
        Files::FilePicker::Replace(picker);
        return *picker;
    }

    bool IsBusy() const override { return isBusy; }
    Task<std::string> PickFile(CancellationToken) override { co_return choice; }
    Task<std::string> PickPicture(CancellationToken) override { co_return choice; }
    Task<bool> SaveCopy(std::string path, CancellationToken) override {
        if (choice == "no dialog") throw Files::NoDialogError("There is no bus");
        if (choice == "no room") throw Files::DiskError("No space left on device");
        co_return path == choice;
    }
    Task<bool> RequestPermission() override { co_return isAllowed; }
    void OpenSettings() override { ++openedSettings; }
};

}  // namespace Vantrel
