// Work that may cause itself: a layout that changes a size, a list whose cards change the list. When it is asked for while it
// runs, it is done once more at its end, never within itself.
#pragma once

namespace Vantrel::UI {

class Repeated {
public:
    bool IsRunning() const { return isRunning_; }
    // Whether what runs now will be done again, so that the rest of it can be left.
    bool IsOutdated() const { return isWanted_; }

    template <class Work> void Run(Work&& work) {
        isWanted_ = true;
        if (isRunning_) return;
        struct Running {
            bool& flag;
            ~Running() { flag = false; }
        } running{isRunning_ = true};
        while (isWanted_) {
            isWanted_ = false;
            work();
        }
    }

private:
    bool isRunning_ = false, isWanted_ = false;
};

}  // namespace Vantrel::UI
