#include "Routing/Screens.h"
#include "Settings/Settings.h"
#include "UI/Popup/PopupExtensions.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "shell/Routing/RoutingFixture.h"
#include "text/ShownText.h"

using namespace Vantrel;
using namespace Vantrel::Routing;

class PopupTest : public RoutingTest {
protected:
    Handle<MainRouter> router = New<MainRouter>();
    ~PopupTest() override {
        router->RemoveAll();
        Wait(0.6);
    }
    static Dep<String> Message() { return "A message"; }
};

TEST_F(PopupTest, AnswersComeWhenThePopupHasFaded) {
    EXPECT_FALSE(router->ShowConfirmation(Message).Result()) << "an inactive router answers at once";
    router->Activate()->Push(Small("a"));
    Wait(0.6);
    auto answer = router->ShowConfirmation(Message);
    Wait(0.05);
    device.TapOn("Confirm");
    Wait(0.3);
    EXPECT_FALSE(answer.IsDone()) << "nothing can be pressed while it comes in";
    device.SavePicture("pictures/popup.png");
    device.TapOn("Confirm");
    EXPECT_FALSE(answer.IsDone());
    Wait(0.25);
    EXPECT_TRUE(answer.Result());
    EXPECT_FALSE(device.Shows("A message"));

    auto retry = router->ShowErrorRetry(Message);
    answer = router->ShowConfirmation(Message);
    Wait(0.3);
    for (int tap = 0; tap < 2; ++tap) {
        device.TapOn("Cancel");
        Wait(0.3);
    }
    EXPECT_TRUE(answer.IsDone());
    EXPECT_FALSE(retry.IsDone()) << "a double tap answers one question";
    CancellationSource decided;
    answer = router->ShowConfirmation(Message, decided.Token());
    Wait(0.3);
    decided.Cancel();
    Wait(0.3);
    device.TapOn("Cancel");
    Wait(0.3);
    EXPECT_FALSE(retry.IsDone()) << "the tap was meant for a question that has just closed by itself";
    device.TapOn("Cancel");
    Wait(0.3);
    EXPECT_FALSE(retry.Result());

    router->Deactivate();
    EXPECT_FALSE(router->ShowConfirmation(Message).Result()) << "it would lie over what comes next";
}

TEST_F(PopupTest, EachPopupHasItsTitleAndButtonsAndReturnsTheAnswer) {
    router->Activate()->Push(Small("a"));
    Wait(0.6);
    auto confirm = [&] { return router->ShowConfirmation(Message); };
    auto retry = [&] { return router->ShowErrorRetry(Message); };
    auto choose = [&](const char* key) { return [=, this] { return UI::Popup::ShowOptionalTip(router, key, Message); }; };
    struct Case {
        const char *title, *button;
        bool answer;
        std::function<Task<bool>()> ask;
    };
    for (auto& [title, button, wanted, ask] : std::vector<Case>{{"Confirmation", "Confirm", true, confirm},
             {"Confirmation", "Cancel", false, confirm}, {"Error", "Retry", true, retry}, {"Error", "Cancel", false, retry},
             {"Tip", "Confirm", true, choose("One")}, {"Tip", "Cancel", false, choose("Other")}}) {
        auto answer = ask();
        Wait(0.3);
        EXPECT_TRUE(device.Shows(title));
        EXPECT_NEAR(device.Find("A message").Place().Bounds().Center().y, 400, 1) << "half-way between the title and the buttons";
        device.TapOn(button);
        Wait(0.3);
        EXPECT_EQ(answer.Result(), wanted) << title << " " << button;
    }
    EXPECT_FALSE(choose("One")().Result()) << "it is shown once";
    UI::Popup::ShowHelp(router, Message);
    Wait(0.3);
    EXPECT_TRUE(device.Shows("Help") && device.Shows("A message"));
    device.TapOn("Ok");
    Wait(0.3);
    router->ShowSuccess("Saved");
    Wait(0.1);
    EXPECT_TRUE(device.Shows("Saved"));
    Wait(1);
}

TEST_F(PopupTest, TheBackKeyPressesTheButtonThatChangesNothingAndNoScreenGoes) {
    router->Activate()->Push(Small("a"))->Push(Small("b"));
    Wait(0.6);
    auto press = [this] {
        device.PressKey(Loop::Key::Escape);
        Wait(0.3);
    };
    auto info = UI::Popup::ShowInfo(router, "Below", Message, {UI::Popup::MakeOk()});
    Wait(0.3);
    auto question = router->ShowConfirmation(Message);
    press();
    EXPECT_FALSE(question.IsDone()) << "nothing can be pressed while it comes in";
    device.PressKey(Loop::Key::Escape);
    press();
    EXPECT_TRUE(question.IsDone() && !question.Result());
    EXPECT_FALSE(info.IsDone()) << "nor while it goes";
    press();
    EXPECT_TRUE(info.IsDone());
    EXPECT_EQ(router->Routes().Value().Size(), 2);
    press();
    Wait(0.3);
    EXPECT_EQ(router->Routes().Value().Size(), 1);
}

TEST_F(PopupTest, APopupOutlivesTheScreenWhoseWorkOpensIt) {
    struct Saving : SmallRoute {
        using SmallRoute::SmallRoute;
        static Task<> Save(Handle<Router> router, double seconds) {
            co_await Frame::Delay(seconds);
            co_await router->ShowErrorCancel(Message);
        }
    };
    router->Activate()->Push(Small("a"));
    Wait(0.6);
    for (bool isRefreshed : {true, false}) {
        router->Push([] { return New<Saving>("b"); });
        Wait(0.6);
        Handle<Route> screen = router->Routes().Value()[1].route.Value();
        screen->BuildWithin([&] { Spawn(Saving::Save(router, 0.5)); });
        if (isRefreshed) screen->layout->Refresh();
        else device.PressKey(Loop::Key::Escape);
        Wait(1);
        EXPECT_TRUE(device.Shows("A message"));
        device.TapOn("Cancel");
        Wait(0.3);
        EXPECT_FALSE(device.Shows("A message"));
        router->BackToHome();
        Wait(0.6);
    }
}

TEST_F(PopupTest, APopupGoesWithTheWorkThatAsked) {
    router->Activate()->Push(Small("a"))->Push(Small("b"));
    Wait(0.6);
    for (double moment : {0.1, 0.3, 0.4}) {  // while it comes, while it is open, and while it goes
        CancellationSource work;
        auto answer = router->ShowErrorRetry(Message, work.Token());
        Wait(moment);
        if (moment == 0.4) device.TapOn("Retry");
        EXPECT_TRUE(device.Shows("A message"));
        work.Cancel();
        EXPECT_TRUE(answer.IsCancelled());
        Wait(0.3);
        EXPECT_FALSE(device.Shows("A message"));
    }
    int before = UI::Widget::Live();
    for (int i = 0; i < 1000; ++i) {
        CancellationSource work;
        auto answer = router->ShowErrorRetry(Message, work.Token());
        work.Cancel();
    }
    Counted::EmptyBin();
    EXPECT_EQ(UI::Widget::Live(), before) << "what nobody has seen is there";
    CancellationSource work;
    auto question = router->ShowConfirmation(Message, work.Token());
    EXPECT_GT(UI::Widget::Live(), before) << "a second tap in the same frame asks again";
    work.Cancel();
    Wait(0.3);
    device.PressKey(Loop::Key::Escape);
    Wait(0.6);
    EXPECT_EQ(router->Routes().Value().Size(), 1) << "nothing is left that takes the key";
}

TEST_F(PopupTest, ALongMessageIsWrittenSmallerAndThenScrolls) {
    router->Activate()->Push(Small("a"));
    Wait(0.6);
    for (int words : {10, 200, 900}) {
        std::string message;
        for (int i = 0; i < words; ++i) message += "word ";
        message += "end";
        Spawn(router->ShowConfirmation([&] { return Dep<String>(message); }));
        Wait(0.3);
        // Returns the place of the last letter, or nothing if it is not drawn.
        auto findEnd = [&] {
            auto& shown = device.Find(message);
            std::vector<Rect> boxes;
            shown.Get<Text::ShownText>()->AddBoxes(5 * words + 2, 5 * words + 3, boxes);
            return boxes.empty() ? std::nullopt : std::optional(shown.Place().toScreen.Map(boxes[0].Min()));
        };
        float bottom = device.Find("Cancel").Place().Bounds().Max().y;
        ASSERT_TRUE(findEnd());
        EXPECT_EQ(findEnd()->y > bottom, words < 900);
        device.Drag({800, 300}, {800, 700}, 20);
        Wait(1);
        EXPECT_GT(findEnd()->y, bottom);
        device.TapOn("Cancel");
        Wait(0.3);
    }
}

TEST_F(PopupTest, ASmallCanvasIsLeftToTheQuestion) {
    router->Activate()->Push(Small("a"));
    Wait(0.6);
    Spawn(router->ShowConfirmation(Message));
    Wait(0.3);
    Display::SetSize(960, 1080);  // while it is open
    Settings::UI::Scale.Set(1.25f);
    Wait(0.5);
    EXPECT_EQ(device.Find("Cancel").Place().Bounds().y, device.Find("Confirm").Place().Bounds().y) << "or they take its room";
    device.TapOn("Cancel");
    Wait(0.3);
}

TEST_F(PopupTest, AnAddressThatNoOtherProgramOpensCanBeCopied) {
    Loop::SendMessage("CannotOpenOutside", "https://h/a?b=c");
    Wait(0.3);
    EXPECT_FALSE(device.Shows("Copy")) << "over a run";
    router->Activate()->Push(Small("a"));
    Wait(0.6);
    device.TapOn("Copy");
    Wait(0.3);
    EXPECT_EQ(Loop::GetClipboard(), "https://h/a?b=c");
    EXPECT_TRUE(device.Shows("Copied"));
}

TEST_F(PopupTest, TipsAreShownOnce) {
    router->Activate()->Push(Small("a"));
    Wait(0.6);
    for (bool isFirst : {true, false}) {
        UI::Popup::ShowTip(router, "Key", Message);
        Wait(0.3);
        ASSERT_EQ(device.Shows("A message"), isFirst);
        if (isFirst) device.TapOn("Ok");
        Wait(0.3);
    }
}

TEST_F(PopupTest, TheAccountDoesNotOpenOverWhatCameAfterTheLastScreen) {
    GetScreens().account = Small("account");
    auto after = New<MainRouter>();
    router->OnExit([&] { after->Activate()->Push(Small("after")); })->Activate()->Push(Small("a"));
    Wait(0.6);
    auto visit = router->ShowAccountError(Message);
    Wait(0.3);
    device.TapOn("Account");
    Wait(0.1);
    router->RemoveAll();  // while the popup goes
    Wait(1.5);
    EXPECT_TRUE(visit.IsDone());
    EXPECT_TRUE(device.Shows("Body after"));
    EXPECT_FALSE(device.Shows("Body account"));
    after->RemoveAll();
    Wait(0.6);
}

TEST_F(PopupTest, TwoAccountErrorsLeadToTheAccountOnce) {
    GetScreens().account = Small("account");
    router->Activate()->Push(Small("a"));
    Wait(0.6);
    Task<> visits[] = {router->ShowAccountError(Message), router->ShowAccountError(Message)};
    Wait(0.3);
    for (int i = 0; i < 2; ++i) {
        device.TapOn("Account");
        Wait(1.5);
    }
    auto shown = device.Texts();
    EXPECT_EQ(std::ranges::count(shown, "Body account"), 1);
    EXPECT_FALSE(visits[0].IsDone() || visits[1].IsDone());
    device.PressKey(Loop::Key::Escape);
    Wait(1.5);
    EXPECT_TRUE(visits[0].IsDone() && visits[1].IsDone());
    EXPECT_TRUE(device.Shows("Body a"));
}

TEST_F(PopupTest, AnAccountErrorLeadsToTheAccountAndBack) {
    GetScreens().account = Small("account");
    router->Activate()->Push(Small("a"));
    Wait(0.6);
    auto visit = router->ShowAccountError(Message);
    Wait(0.3);
    device.TapOn("Account");
    Wait(1.5);
    EXPECT_TRUE(device.Shows("Body account"));
    EXPECT_FALSE(router->IsActive());
    device.PressKey(Loop::Key::Escape);
    Wait(1.5);
    EXPECT_TRUE(visit.IsDone());
    EXPECT_TRUE(router->IsActive() && device.Shows("Body a"));
}
