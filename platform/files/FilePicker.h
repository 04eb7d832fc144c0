// Lets the user choose files outside the program's own folder, in the desktop's dialog. Main thread only.
#pragma once
#include <string>

#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Files {

// The desktop lacks what shows its dialogs; the message has the details.
struct NoDialogError : Error {
    using Error::Error;
};

// One dialog at a time, which closes when the token is cancelled. Closing it gives an empty path, or false. Tests and other
// platforms put another picker in place.
class FilePicker : public Owner {
public:
    static FilePicker& Current();
    static void Replace(Handle<FilePicker> picker);

    virtual bool IsBusy() const = 0;
    virtual Task<std::string> PickFile(CancellationToken token) = 0;
    virtual Task<std::string> PickPicture(CancellationToken token) = 0;
    // Copies the file to a place of the user's choice.
    virtual Task<bool> SaveCopy(std::string path, CancellationToken token) = 0;

    // A desktop needs no permission beyond the choice in its dialog. Elsewhere the user may refuse, and can change that in
    // the settings of the system.
    virtual Task<bool> RequestPermission() { co_return true; }
    virtual void OpenSettings() {}
};

}  // namespace Vantrel::Files
