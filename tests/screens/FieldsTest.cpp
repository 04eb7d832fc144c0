#include <gtest/gtest.h>

#include "AppData/CustomServers.h"
#include "Assets/Assets.h"
#include "Browsing/ItemFields.h"
#include "Clients/CustomServerClient.h"
#include "Fields/ChoiceFields.h"
#include "Fields/FileField.h"
#include "Fields/NumberFields.h"
#include "Fields/StyleFields.h"
#include "Fields/TextFields.h"
#include "Routing/MainRouter.h"
#include "Settings/Editors.h"
#include "Settings/SettingsSystem.h"
#include "draw/Picture.h"
#include "files/Files.h"
#include "files/Gzip.h"
#include "files/Zip.h"
#include "loop/Display.h"
#include "support/SampleItems.h"
#include "support/ScriptedPicker.h"
#include "support/Sounds.h"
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
    void Tap(const String& text) {
        app.device.TapOn(text);
        app.device.Advance(0.5);
    }
    // These belong to the row that was opened last, if none below it is open.
    void TapRight(int count) {
        for (int i = 0; i < count; ++i) app.device.TapOn(Assets::AngleRight.Get());
    }
    void Reset() { app.device.TapOn(Assets::Undo.Get()); }
    void Back() {
        app.device.PressKey(Loop::Key::Escape);
        app.device.Advance(1);
    }
    // Replaces a text that is being edited, and leaves its field.
    void Retype(const std::string& text) {
        app.device.PressKey(Loop::Key::A, true);
        app.device.Type(text);
        app.device.PressKey(Loop::Key::Escape);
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
        {0, 2, 0.05f, 0.91f, 0.9f}, {0.1f, 10, 0.1f, 1.79f, 1.8f},  // just as their defaults are given
        {-500, 500, 1, 12.5f, 12}, {-500, 500, 1, 13.5f, 14}, {-500, 500, 1, 4.7f, 5}, {-500, 500, 1, 2.7f, 3},
    };
    for (auto& [min, max, step, number, written] : cases) {
        EXPECT_EQ(New<SliderField>()->Min(min)->Max(max)->Step(step)->ToGrid(number), written) << number;
    }
    Ref<float> value(5.0f);
    Show(New<SliderField>()->Value(value)->Max(10)->Step(1)->Expanded(true));
    Vector2 right = app.device.Find(Assets::AngleRight.Get()).Place().Bounds().Center();
    app.device.Tap({170, right.y});  // the left arrow, at the other end
    EXPECT_EQ(value.Get(), 4);
    for (int i = 0; i < 2; ++i) app.device.Tap(right);
    EXPECT_EQ(value.Get(), 6);
}

TEST_F(FieldsTest, AStyleIsEditedPartByPartAndResetAsAWhole) {
    using Core::UI::Animation, Core::UI::Tween, Core::UI::Visibility, Core::UI::Ease;
    const Visibility firstLook{1, 0.5f};
    const Animation firstMotion{Tween{0.5f, 1, 0, Ease::Linear}, Tween{0, 0.5f, 0.25f, Ease::InSine}};
    Ref look(firstLook);
    Ref motion(firstMotion);
    Display::SetSize(1422, 4000);
    Show(New<StyleField>()->Visibility(look)->DefaultVisibility(firstLook)->Animation(motion)->DefaultAnimation(firstMotion)
        ->Expanded(true));
    Tap("Animation");
    int steps = 0;
    for (auto [part, ease] : {std::pair("Scale", "Quad (In)"), {"Alpha", "Quad (Out)"}}) {
        Tap(part);
        Tap("Tween");
        for (const char* row : {"From", "To", "Duration"}) {
            Tap(row);
            TapRight(++steps);
        }
        Tap("Ease");
        Tap(ease);
        Back();
    }
    Back();
    EXPECT_EQ(motion.Get(), (Animation{Tween{0.55f, 1.1f, 0.15f, Ease::InQuad}, Tween{0.2f, 0.75f, 0.55f, Ease::OutQuad}}));
    Reset();
    EXPECT_EQ(motion.Get(), firstMotion);

    Tap("Visibility");
    for (auto [part, count] : {std::pair("Scale", 1), {"Alpha", 2}}) {
        Tap(part);
        TapRight(count);
    }
    Back();
    EXPECT_EQ(look.Get(), (Visibility{1.05f, 0.6f}));
    Reset();
    EXPECT_EQ(look.Get(), firstLook);
}

TEST_F(FieldsTest, ColorsAreTypedOrPicked) {
    Ref<String> foreground("#111111"), background("#222222");
    Display::SetSize(1422, 4000);
    Show(New<ColorsField>()->Expanded(true)->Colors({.value = {foreground, background}, .defaultValue = {"#111111", "#222222"},
        .foregroundTexture = [] { return Assets::Color.Get(); }, .backgroundTexture = [] { return Assets::Color.Get(); },
        .size = {100, 100}}));
    Tap("Colors");
    Tap("Foreground");
    Tap("#111111");
    Retype("#333333");
    Tap("Background");
    app.device.TapOn(Assets::ColorPickerAlpha.Get());
    EXPECT_EQ(foreground.Get(), "#333333");
    EXPECT_EQ(background.Get(), "#22222280");
    EXPECT_TRUE(app.device.Shows("#22222280"));
    Back();
    Reset();
    EXPECT_EQ(foreground.Get(), "#111111");
    EXPECT_EQ(background.Get(), "#222222");
    foreground.Set("#333333");
    Reset();
    EXPECT_EQ(foreground.Get(), "#111111") << "which is enough to reset";
}

TEST_F(FieldsTest, TextsAreTypedUpToTheirLimitOrInsertedWhole) {
    auto edit = [&](const auto& field) {
        Ref<String> value("Old");
        Show(field->Value(value)->DefaultValue("Old")->CharacterLimit(8)->Shortcuts({"{Me}"})->Expanded(true));
        Tap("Old");
        Retype("123456789");
        EXPECT_EQ(value.Get(), "12345678");
        Reset();
        EXPECT_EQ(value.Get(), "Old");
        Tap("{Me}");
        EXPECT_EQ(value.Get(), "Old{Me}");
        Back();
    };
    edit(New<TxtInputField>());
    edit(New<TxtAreaField>());
}

TEST_F(FieldsTest, TheEndOfAPastedTextIsSeen) {
    Show(New<TxtAreaField>()->Value(Ref<String>("Old"))->Expanded(true));
    Tap("Old");
    app.device.Type(std::string(30, '\n'));
    app.device.Advance(0.5);
    EXPECT_GT(Input::FocusedObject()->Get<Input::KeyReceiver>()->UpdateFocused().y, 0);
}

TEST_F(FieldsTest, ALongTextCanBeDeletedAndTypedAnew) {
    Ref<String> value{"Old"};
    Show(New<TxtAreaField>()->Value(value)->Expanded(true));
    Tap("Old");
    app.device.Type(std::string(30, '\n'));
    app.device.Advance(1);
    app.device.PressKey(Loop::Key::A, true);
    app.device.PressKey(Loop::Key::Backspace);
    app.device.Advance(1);
    app.device.Type("New");
    EXPECT_EQ(value.Value(), "New");
    app.device.Advance(1);
    EXPECT_TRUE(app.device.Shows("New"));
}

TEST_F(FieldsTest, AnEditorLeavesAloneWhatAnotherScreenHasChangedMeanwhile) {
    using Core::UI::Ease, Core::UI::Tween;
    const Tween initial{0.8f, 1.2f, 0.2f, Ease::InSine};
    Ref value(initial);
    Display::SetSize(1422, 4000);
    router->Activate()->Push([&] { return Routes::EditTween("Combo", value, initial, true); });
    app.device.Advance(1);
    value.Set({1.5f, 2, 0.5f, Ease::InCirc});
    Tap("From");
    Reset();
    EXPECT_EQ(value.Get(), (Tween{0.8f, 2, 0.5f, Ease::InCirc}));
    for (const char* row : {"To", "Duration", "Ease"}) {
        Tap(row);
        Reset();
    }
    EXPECT_EQ(value.Get(), initial);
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

TEST_F(FieldsTest, AFileOfTheWrongKindOrSizeIsRefusedWithTheReason) {
    std::string archive = app.hosts.folder / "archive";
    Files::ZipWriter writer(archive);
    writer.Add("a", "b");
    writer.Close();
    const std::string picture = Draw::EncodePng({3, 2, std::vector<uint8_t>(24)}),
                      large = Draw::EncodePng({5000, 2, std::vector<uint8_t>(40000)}), sound = Wav(KnownSamples(48000)),
                      zip = Files::Read(archive), level = R"({"bgmOffset":0,"entities":[]})", packedLevel = Files::Gzip(level);
    struct Case {
        const char* wanted;
        std::string file;
        const char* problem = nullptr;  // null if the file is accepted
    };
    for (auto& [wanted, file, problem] : std::vector<Case>{
             {R"("file","maxSize":3)", "abc"},
             {R"("file","maxSize":3)", "abcd", "File too large."},
             {R"("levelCover","minWidth":3,"maxWidth":3,"minHeight":2,"maxHeight":2)", picture},
             {R"("skinTexture","minWidth":5000,"maxWidth":5000,"minHeight":2)", large},
             {R"("image","minWidth":4)", picture, "Image width too small."},
             {R"("image","maxWidth":2)", picture, "Image width too large."},
             {R"("image","minHeight":3)", picture, "Image height too small."},
             {R"("image","maxHeight":1)", picture, "Image height too large."},
             {R"("image")", zip, "Invalid file."},
             {R"("levelBgm","minLength":0.5,"maxLength":2)", sound},
             {R"("audio","minLength":2)", sound, "Audio length too short."},
             {R"("audio","maxLength":0.5)", sound, "Audio length too long."},
             {R"("audio")", zip, "Invalid file."},
             {R"("effectAudio")", zip},
             {R"("zip")", sound, "Invalid file."},
             {R"("levelData")", packedLevel},
             {R"("levelData")", level, "Invalid file."},
             {R"("skinData")", packedLevel, "Invalid file."},
         }) {
        SCOPED_TRACE(wanted);
        auto& picker = ScriptedPicker::Use();
        picker.choice = app.hosts.folder / "picked";
        Files::Write(picker.choice, file);
        Ref value(ChosenFile{"old", nullptr});
        auto validation = Json::Deserialize<Core::Server::ServerFileOptionValidation>(Join(R"({"type":)", wanted, "}"));
        Show(New<FileField>()->Value(value)->DefaultValue("old")->Validation(validation)->Expanded(true));
        app.device.TapOn("Select");
        if (problem) {
            app.device.WaitFor(Join(problem, "\n\nPlease select a different file."));
            app.device.WaitAndTap("Cancel");
            app.device.Advance(1);
            EXPECT_EQ(value.Get().name, "old");
        } else {
            app.device.WaitUntil([&] { return value.Get().bytes && *value.Get().bytes == file; });
            app.device.TapOn(Assets::XMark.Get());
            EXPECT_EQ(value.Get(), (ChosenFile{"", nullptr}));
            Reset();
            EXPECT_EQ(value.Get(), (ChosenFile{"old", nullptr}));
        }
        router->RemoveAll();
        app.device.Advance(0.5);
    }
}

TEST_F(FieldsTest, ItemsAreFoundByBrowsing) {
    Testing::ContentServer other;
    AppData::CustomServers::Replace(0, AppData::CustomServer{other.Address(), "Another", nullptr, nullptr});
    Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    String address(app.hosts.server.Address());
    Ref value{Shared<Core::Vil>()};
    String typed = Join("HTTP", address.View().substr(4));  // its items spell the address differently
    Show(New<Routes::ServerItemField>(Core::ItemType::Level)->Value(value)->DefaultValue(Core::Vil{address, "a"})->Address(typed)
        ->Expanded(true)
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
    app.device.TapOn(Assets::XMark.Get());
    EXPECT_FALSE(value.Get());

    Ref skin(Core::SavedItem{nullptr, SampleItem(Core::ItemType::Skin, "first")});  // used in place of another, from anywhere
    Show(New<Routes::SavedItemField>(Core::ItemType::Skin)->Value(skin)->DefaultValue(skin.Value())->Expanded(true)
        ->Client(New<Clients::CustomServerClient>(nullptr, address)));
    tap("Select");
    app.device.WaitFor("Title of test-skin");
    app.device.PressKey(Loop::Key::Escape);
    tap("Another");
    tap("Title of test-skin");
    EXPECT_EQ(skin.Get().item->Name(), "test-skin");
    EXPECT_EQ(skin.Get().vl->data, String(other.Address()));
    Reset();
    EXPECT_EQ(skin.Get().item->Name(), "first");

    Display::SetSize(800, 4000);
    Show(New<Routes::ServerItemField>(Core::ItemType::User)->Value(value)->Expanded(true)
        ->Client(New<Clients::CustomServerClient>(nullptr, address)));
    tap("Select");
    app.device.WaitFor("Title of test-user");
    app.device.PressKey(Loop::Key::Escape);
    app.device.WaitFor("Another");
    EXPECT_FALSE(app.device.Shows("Collections")) << "they keep no users";
}

TEST_F(FieldsTest, AListOfItemsIsFilledSortedAndEmptied) {
    Testing::Content content;
    for (const char* name : {"a", "b", "c"}) content.AddItem("levels", content.MakeItem("levels", name));
    Testing::ContentServer server(content);
    String address(server.Address());
    auto list = [&](const std::string& names) {
        std::vector<Shared<Core::Vil>> items;
        for (char name : names) items.emplace_back(Core::Vil{address, std::string(1, name)});
        return Routes::ServerItemsField::Items(items);
    };
    Ref value(list("ab"));
    Display::SetSize(800, 4000);
    auto expectNames = [&](const std::string& names) {
        app.device.Advance(0.5);
        EXPECT_EQ(value.Get().Items(), list(names).Items()) << names;
    };
    Show(New<Routes::ServerItemsField>(Core::ItemType::Level)->Value(value)->DefaultValue(value.Value())->Limit(3)
        ->Client(New<Clients::CustomServerClient>(nullptr, address))->Expanded(true));
    app.device.WaitAndTap("Add");
    app.device.WaitAndTap("Title of c");
    app.device.WaitUntil([&] { return value.Get().Size() == 3; });
    app.device.Advance(1);
    for (const char* title : {"Title of b", "Title of c"}) app.device.WaitFor(title);  // now in the form
    expectNames("abc");
    Tap("Add");
    EXPECT_EQ(router->Routes().Value().Size(), 1) << "there is room for three";

    auto place = [&](const auto& shown) { return app.device.Find(shown).Place().Bounds().Center(); };
    Vector2 row{0, place("Title of c").y - place("Title of b").y};
    app.device.Tap(place(Assets::AngleDown.Get()) - row);
    expectNames("acb");
    app.device.Tap(place(Assets::AngleUp.Get()) - row);
    expectNames("cab");
    Vector2 remove = place(Assets::XMark.Get()) - row;
    for (int tap = 0; tap < 2; ++tap) app.device.Tap(remove);  // as quickly as one likes
    expectNames("c");
    app.device.Tap(place(Assets::Undo.Get()) - Vector2{80, 0});  // the button beside it
    expectNames("");
    Reset();
    expectNames("ab");

    server.Hold("/vantrel/levels/c");
    value.Set(list("c"));
    app.device.WaitUntil([&] { return server.Held() == 1; });
    value.Set(list(""));
    app.device.WaitUntil([&] { return server.HungUp() == 1; });  // no card waits for it any more
}

}  // namespace
}  // namespace Vantrel::UI::Common::Fields
