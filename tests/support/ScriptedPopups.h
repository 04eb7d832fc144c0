// A popup host that answers popups from a list, and records their messages.
#pragma once
#include <deque>

#include "Web/PopupHost.h"
#include "base/Frame.h"

namespace Vantrel {

class ScriptedPopups : public Web::PopupHost {
public:
    explicit ScriptedPopups(std::deque<bool> givenAnswers = {}) : answers(std::move(givenAnswers)) {}

    bool isActive = true;
    std::deque<bool> answers;  // for Retry and Confirm; after the last one, false
    std::vector<Dep<String>> messages;

    bool IsActive() const override { return isActive; }
    Task<bool> ShowErrorRetry(MakeText message, CancellationToken) override { return Answer(message); }
    Task<> ShowErrorCancel(MakeText message, CancellationToken) override { co_await Answer(message); }
    void ShowSuccess(MakeText title) override {
        if (isActive) messages.push_back(title());
    }
    Task<> ShowAccountError(MakeText message, CancellationToken) override { co_await Answer(message); }
    Task<bool> ShowConfirmation(MakeText message, CancellationToken) override { return Answer(message); }

private:
    Task<bool> Answer(MakeText message) {
        if (!isActive) co_return false;
        messages.push_back(message());
        co_await Frame::Next();
        if (answers.empty()) co_return false;
        bool answer = answers.front();
        answers.pop_front();
        co_return answer;
    }
};

}  // namespace Vantrel
