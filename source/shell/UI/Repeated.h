// For work that may trigger itself, such as a layout that changes a size, or a list whose cards change the list. A call of
// Run during the work does not recurse; the work is repeated once it has finished.
#pragma once

namespace Vantrel::UI {

class Repeated {
public:
    bool IsRunning() const { return isRunning_; }
    // Whether the work that is running will be repeated anyway, so that it can stop early.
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
