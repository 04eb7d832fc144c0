#include <gtest/gtest.h>

#include "AppData/CustomServers.h"
#include "Assets/Assets.h"
#include "Browsing/ItemFields.h"
#include "Clients/CustomServerClient.h"
#include "Fields/ChoiceFields.h"
#include "Fields/FileField.h"
#include "Fields/NumberFields.h"
#include "Routing/MainRouter.h"
#include "Settings/Editors.h"
#include "Settings/SettingsSystem.h"
#include "files/Files.h"
#include "loop/Display.h"
#include "support/ScriptedPicker.h"
#include "support/StartedApp.h"

namespace Vantrel::UI::Common::Fields {
namespace {

struct FieldRoute : Routing::Route {
    Handle<Field> field;
    explicit FieldRoute(Handle<Field> shown) : field(std::move(shown)) {}
    Handle<Draw::Texture> MenuIcon() override { return Assets::Settings; }
    Task<Routing::RouteContent> Setup() override {
        if (auto item = field.As<Routes::ItemField>()) item->Id(id)->Token(token);
        co_return Widgets({field->Title("Field")->Router(router)});
    }
};

struct FieldsTest : testing::Test {
    StartedApp app;
    Handle<Routing::MainRouter> router = New<Routing::MainRouter>();

    void Show(Handle<Field> field) {
        router->Activate()->Push([field] { return New<FieldRoute>(field); });
        app.device.Advance(1);
    }
    ~FieldsTest() override {
        router->RemoveAll();
        app.device.Advance(1);
    }
};

TEST_F(FieldsTest, OpenAndCloseWithTheirBodyClipped) {
    auto field = New<ToggleField>()->Value(Ref(false))->IsRequired(true);
    Show(field);
    auto height = [&] { return field->GetObject().Size().y; };
    EXPECT_EQ(height(), 60);
    app.device.TapOn("Field");
    app.device.Advance(0.1);
    EXPECT_GT(height(), 200);
    EXPECT_LT(height(), 340);
    app.device.Advance(0.2);
    EXPECT_EQ(height(), 340);
    app.device.TapOn("Field");
    app.device.Advance(0.3);
    EXPECT_EQ(height(), 60);
}

TEST_F(FieldsTest, SlidersKeepToTheirGrid) {
    struct Case {
        float min, max, step, number, written;
    } cases[] = {
        {0, 1, 0.1f, 0.47f, 0.5f}, {0, 10, 1, 2.5f, 2}, {0, 10, 1, 3.5f, 4}, {0, 10, 1, -3, 0}, {1, 10, 2, 10.4f, 10},
        {0, 10, 0, 3.7f, 3.7f}, {0, 10, 0, 11, 10}, {0, 10, -1, 3.7f, 3.7f},
        {-500, 500, 1, 12.5f, 12}, {-500, 500, 1, 13.5f, 14}, {-500, 500, 1, 4.7f, 5}, {-500, 500, 1, 2.7f, 3},
    };
    for (auto& [min, max, step, number, written] : cases) {
        EXPECT_FLOAT_EQ(New<SliderField>()->Min(min)->Max(max)->Step(step)->ToGrid(number), written) << number;
    }
    Ref<float> value(5.0f);
    Show(New<SliderField>()->Value(value)->Max(10)->Step(1)->Expanded(true));
    Vector2 right = app.device.Find(Assets::AngleRight.Get()).Place().Bounds().Center();
    app.device.Tap({170, right.y});  // the left arrow, at the other end
    EXPECT_EQ(value.Get(), 4);
    for (int i = 0; i < 2; ++i) app.device.Tap(right);
    EXPECT_EQ(value.Get(), 6);
}

TEST_F(FieldsTest, AnEditorLeavesAloneWhatAnotherScreenHasChangedMeanwhile) {
    using Core::UI::Ease, Core::UI::Tween;
    const Tween initial{1, 1, 0.2f, Ease::Linear};
    Ref value(initial);
    router->Activate()->Push([&] { return Routes::EditTween("Combo", value, initial, true); });
    app.device.Advance(1);
    value.Set({1.5f, 2, 0.5f, Ease::InCirc});
    app.device.TapOn("From");
    app.device.Advance(1);
    app.device.TapOn(Assets::Undo.Get());
    EXPECT_EQ(value.Get(), (Tween{1, 2, 0.5f, Ease::InCirc}));
}

TEST_F(FieldsTest, ThereIsRoomToSlideOnAWindowThatIsMadeNarrow) {
    Show(New<DeviceOffsetField>()->Value(Ref(0.0f))->Calibrate([] { return Handle<Routing::Route>(); })->Expanded(true));
    Display::SetSize(800, 1422);
    app.device.Advance(1);
    EXPECT_GT(app.device.Find(Assets::AngleRight.Get()).Place().Bounds().x, 400);
}

TEST_F(FieldsTest, FlagsAreOneForEachOption) {
    Ref<MultiValue> value(MultiValue{{true}});  // stored when there was only one option
    Show(New<MultiField>()->Value(value)->DefaultValue(value.Value())->Options({"A", "B", "C"})->Expanded(true));
    app.device.TapOn("B");
    EXPECT_EQ(value.Get(), (MultiValue{{true, true, false}}));
    app.device.TapOn("Select All");
    EXPECT_EQ(value.Get(), (MultiValue{{true, true, true}}));
    app.device.TapOn("Select None");
    EXPECT_EQ(value.Get(), (MultiValue{{false, false, false}}));
}

TEST_F(FieldsTest, FilesAreTakenWhenTheyAreWhatTheFormWants) {
    const char* abc = "a9993e364706816aba3e25717850c26c9cd0d89d";
    auto& picker = ScriptedPicker::Use();
    picker.choice = app.hosts.folder / "picked";
    Files::Write(picker.choice, "abc");
    Core::Server::ServerFileOptionValidationFile wanted;
    wanted.minSize = 4;
    Ref value(ChosenFile{"old", nullptr});
    Ref<String> initial("old");
    Show(New<FileField>()->Value(value)->DefaultValue(initial)->Validation(wanted)->Expanded(true));

    app.device.TapOn("Select");
    app.device.WaitFor("File too small.\n\nPlease select a different file.");
    EXPECT_EQ(value.Get().name, "old");
    app.device.Advance(0.5);
    app.device.TapOn("Cancel");
    app.device.Advance(0.5);

    initial.Set(abc);  // the form's current file is accepted, whatever its size
    app.device.TapOn("Select");
    app.device.WaitUntil([&] { return value.Get().name == abc; });
    EXPECT_FALSE(value.Get().bytes);

    initial.Set("");
    Files::Write(picker.choice, "abcd");
    app.device.TapOn("Select");
    app.device.WaitUntil([&] { return bool(value.Get().bytes); });
    EXPECT_EQ(*value.Get().bytes, "abcd");
}

TEST_F(FieldsTest, ItemsAreFoundByBrowsing) {
    Testing::ContentServer other;
    AppData::CustomServers::Replace(0, AppData::CustomServer{other.Address(), "Another", nullptr, nullptr});
    Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    String address(app.hosts.server.Address());
    Ref value{Shared<Core::Vil>()};
    String typed = Join("HTTP", address.View().substr(4));  // its items spell the address differently
    Show(New<Routes::ServerItemField>(Core::ItemType::Level)->Value(value)->Address(typed)->Expanded(true)
        ->Client(New<Clients::CustomServerClient>(nullptr, address)));
    auto tap = [&](const String& text) {
        app.device.WaitFor(text);
        app.device.Advance(1);
        app.device.TapOn(text);
        app.device.Advance(1);
    };

    tap("Select");  // opens the form's own server, above the list of all servers
    app.device.WaitFor("Title of test-level");
    app.device.PressKey(Loop::Key::Escape);
    tap("Another");
    tap("Title of test-level");
    app.device.WaitFor("This level cannot be selected because it is from a different server.\n\n"
                       "Please use a different level from the same server.");
    tap("Cancel");
    EXPECT_FALSE(value.Get());
    router->BackToHome();
    tap("Select");
    tap("Title of test-level");
    EXPECT_EQ(value.Get(), Shared<Core::Vil>(Core::Vil{address, "test-level"}));
    EXPECT_EQ(router->Routes().Value().Size(), 1);
}

}  // namespace
}  // namespace Vantrel::UI::Common::Fields
