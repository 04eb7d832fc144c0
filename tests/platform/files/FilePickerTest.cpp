#include "files/FilePicker.h"

#include <gio/gio.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "files/Files.h"
#include "process/Process.h"
#include "support/Frames.h"
#include "support/TestFolder.h"

using namespace Vantrel;

namespace {

// A D-Bus of the test's own, with a slow desktop: a dialog cannot be closed before it has opened.
struct SlowDesktop {
    std::atomic<int> refused = 0;
    std::atomic<bool> isAsked = false, hasCome = false, isClosed = false;
    std::string dialog, proposedName;  // of the latest request; complete once isAsked is true
    TestFolder folder;                 // for its socket
    Process process{{"dbus-daemon", "--session", "--nofork", "--print-address", "--address=unix:path=" + folder / "bus"}};

    SlowDesktop() {
        char address[300] = {};
        process.Read(address, sizeof address - 1);
        *std::strchr(address, '\n') = 0;
        setenv("DBUS_SESSION_BUS_ADDRESS", address, 1);
        auto flags = G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT | G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION;
        bus = g_dbus_connection_new_for_address_sync(address, GDBusConnectionFlags(flags), nullptr, nullptr, nullptr);
        g_dbus_connection_add_filter(bus, Answer, this, nullptr);
        const char* dbus = "org.freedesktop.DBus";
        g_variant_unref(g_dbus_connection_call_sync(bus, dbus, "/org/freedesktop/DBus", dbus, "RequestName",
            g_variant_new("(su)", "org.freedesktop.portal.Desktop", 0), nullptr, G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr));
    }
    ~SlowDesktop() {
        g_dbus_connection_close_sync(bus, nullptr, nullptr);
        g_object_unref(bus);
    }

    // Answers the open dialog, with a file or as if the user had closed it.
    void Choose(const std::string& path) {
        GVariantBuilder results;
        g_variant_builder_init(&results, G_VARIANT_TYPE_VARDICT);
        const char* uris[] = {nullptr, nullptr};
        char* uri = path.empty() ? nullptr : g_filename_to_uri(path.c_str(), nullptr, nullptr);
        uris[0] = uri;
        g_variant_builder_add(&results, "{sv}", "uris", g_variant_new_strv(uris, uri ? 1 : 0));
        isAsked = false;
        g_dbus_connection_emit_signal(bus, nullptr, dialog.c_str(), "org.freedesktop.portal.Request", "Response",
            g_variant_new("(ua{sv})", uri ? 0 : 1, &results), nullptr);
        g_free(uri);
    }

private:
    void Note(GDBusMessage* message) {
        GVariant* options = g_variant_get_child_value(g_dbus_message_get_body(message), 2);
        const char *token = "", *name = "";
        g_variant_lookup(options, "handle_token", "&s", &token);
        g_variant_lookup(options, "current_name", "&s", &name);
        std::string sender = g_dbus_message_get_sender(message) + 1;
        std::ranges::replace(sender, '.', '_');
        dialog = "/org/freedesktop/portal/desktop/request/" + sender + "/" + token;
        proposedName = name;
        g_variant_unref(options);
    }

    static GDBusMessage* Answer(GDBusConnection* bus, GDBusMessage* message, int isIncoming, void* data) {
        if (!isIncoming || g_dbus_message_get_message_type(message) != G_DBUS_MESSAGE_TYPE_METHOD_CALL) return message;
        auto& desktop = *static_cast<SlowDesktop*>(data);
        bool closes = g_dbus_message_get_member(message) == std::string("Close"), isRefused = closes && !desktop.hasCome;
        GDBusMessage* answer = isRefused
            ? g_dbus_message_new_method_error_literal(message, "org.freedesktop.DBus.Error.UnknownObject", "")
            : g_dbus_message_new_method_reply(message);
        if (!closes) desktop.Note(message);
        if (!closes) g_dbus_message_set_body(answer, g_variant_new("(o)", "/its/own"));
        g_dbus_connection_send_message(bus, answer, G_DBUS_SEND_MESSAGE_FLAGS_NONE, nullptr, nullptr);
        g_object_unref(answer);
        g_object_unref(message);
        desktop.isAsked = true;
        desktop.refused += isRefused;
        desktop.isClosed = closes && !isRefused;
        return nullptr;
    }

    GDBusConnection* bus;
};

}  // namespace

TEST(FilePickerTest, ADialogThatComesAfterItsScreenHasGoneCloses) {
    SlowDesktop desktop;
    auto& picker = Files::FilePicker::Current();
    CancellationSource left;
    auto choice = picker.PickFile(left.Token());
    RunFrame();
    EXPECT_TRUE(picker.IsBusy());
    left.Cancel();
    EXPECT_TRUE(choice.IsCancelled());
    EXPECT_FALSE(picker.IsBusy());
    RunFramesUntil([&] { return desktop.refused > 0; });
    desktop.hasCome = true;
    RunFramesUntil([&] { return desktop.isClosed.load(); });
}

TEST(FilePickerTest, TheChosenFileArrivesAndACopyIsSavedWhereItShouldBe) {
    SlowDesktop desktop;
    desktop.hasCome = true;
    TestFolder folder;
    Files::Write(folder / "a level.zip", "its bytes");
    auto& picker = Files::FilePicker::Current();
    auto answer = [&](const auto& task, const std::string& path) {
        RunFramesUntil([&] { return desktop.isAsked.load(); });
        desktop.Choose(path);
        RunFramesUntil([&] { return task.IsDone(); });
        return task.Result();
    };
    EXPECT_EQ(answer(picker.PickFile({}), folder / "a level.zip"), folder / "a level.zip");
    EXPECT_EQ(answer(picker.PickFile({}), ""), "");
    EXPECT_TRUE(answer(picker.SaveCopy(folder / "a level.zip", {}), folder / "copy"));
    EXPECT_EQ(desktop.proposedName, "a level.zip");
    EXPECT_EQ(Files::Read(folder / "copy"), "its bytes");
    EXPECT_FALSE(answer(picker.SaveCopy(folder / "a level.zip", {}), ""));
}

TEST(FilePickerTest, ADialogEndsWithTheDesktopsBusAndTheNextOneFindsTheNewBus) {
    SlowDesktop desktop;
    auto& picker = Files::FilePicker::Current();
    auto choice = picker.PickFile({});
    RunFramesUntil([&] { return desktop.isAsked.load(); });
    // Leaves time for the answer to arrive.
    for (int i = 0; i < 100; ++i, std::this_thread::sleep_for(std::chrono::milliseconds(1))) RunFrame();
    EXPECT_TRUE(picker.IsBusy());
    desktop.process.Kill();
    RunFramesUntil([&] { return choice.IsDone(); });
    EXPECT_FALSE(picker.IsBusy());
    SlowDesktop next;
    auto again = picker.PickFile({});
    RunFramesUntil([&] { return next.isAsked.load(); });
}
