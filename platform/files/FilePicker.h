// Lets the user choose files outside the program's own folder, in the desktop's dialog. Main thread only.
#pragma once
#include <string>

#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Files {

// The desktop has no service that shows its dialogs; the message has the details.
struct NoDialogError : Error {
    using Error::Error;
};

// Shows one dialog at a time, which closes when the token is cancelled. If the user closes it, the result is an empty
// path, or false. Tests and other platforms install their own picker.
class FilePicker : public Owner {
public:
    static FilePicker& Current();
    static void Replace(Handle<FilePicker> picker);

    virtual bool IsBusy() const = 0;
    virtual Task<std::string> PickFile(CancellationToken token) = 0;
    virtual Task<std::string> PickPicture(CancellationToken token) = 0;
    // Copies the file to a place of the user's choice.
    virtual Task<bool> SaveCopy(std::string path, CancellationToken token) = 0;

    // For platforms on which the user may refuse access to files, and can change that in the system's settings. On a
    // desktop, the choice in the dialog is all the permission that is needed.
    virtual Task<bool> RequestPermission() { co_return true; }
    virtual void OpenSettings() {}
};

}  // namespace Vantrel::Files
