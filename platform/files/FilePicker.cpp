// Asks for the dialogs directly over D-Bus: libportal cannot close a dialog that has not appeared yet, and frees its
// memory twice if a request is cancelled in the very moment in which it fails.
#include "files/FilePicker.h"

#include <gio/gio.h>

#include <filesystem>

#include "base/Frame.h"
#include "base/Workers.h"
#include "files/Files.h"

namespace Vantrel::Files {

namespace {

template <auto Free> struct Freer {
    void operator()(auto* pointer) const { Free(pointer); }
};
using Loop = std::unique_ptr<GMainContext, Freer<g_main_context_unref>>;
using Bus = std::unique_ptr<GDBusConnection, Freer<g_object_unref>>;
using Variant = std::unique_ptr<GVariant, Freer<g_variant_unref>>;
using Options = std::unique_ptr<GVariantBuilder, Freer<g_variant_builder_unref>>;
using Problem = std::unique_ptr<GError, Freer<g_error_free>>;

constexpr const char* PortalService = "org.freedesktop.portal.Desktop";
constexpr const char* PortalObject = "/org/freedesktop/portal/desktop";
constexpr const char* RequestInterface = "org.freedesktop.portal.Request";

// One dialog. D-Bus delivers the answer through a GLib main loop, which the program does not have. So each dialog has a
// small one of its own, which runs once per frame.
class Dialog {
public:
    Dialog(const char* method, const Options& options) {
        static int count = 0;
        while (g_main_context_iteration(nullptr, false)) {}  // lets GLib drop a connection that was lost
        GError* problem = nullptr;
        bus_.reset(g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, &problem));
        if (!bus_) throw NoDialogError(Problem(problem)->message);
        g_dbus_connection_set_exit_on_close(bus_.get(), false);  // or the program would end with the bus
        std::string handleToken = "vantrel" + std::to_string(++count);
        std::string busName = g_dbus_connection_get_unique_name(bus_.get()) + 1;
        std::ranges::replace(busName, '.', '_');
        path_ = std::string(PortalObject) + "/request/" + busName + "/" + handleToken;
        g_variant_builder_add(options.get(), "{sv}", "handle_token", g_variant_new_string(handleToken.c_str()));
        WithinLoop([&] {
            answerListener_ = Listen(PortalService, RequestInterface, "Response", path_.c_str(), nullptr, OnAnswer);
            ownerListener_ = Listen("org.freedesktop.DBus", "org.freedesktop.DBus", "NameOwnerChanged", nullptr,
                PortalService, OnOwnerChanged);
            Call(PortalObject, "org.freedesktop.portal.FileChooser", method,
                g_variant_new("(ssa{sv})", "", "Vantrel", options.get()), OnOpenReturned);
        });
    }
    Dialog(const Dialog&) = delete;
    ~Dialog() {
        for (unsigned listener : {answerListener_, ownerListener_}) {
            g_dbus_connection_signal_unsubscribe(bus_.get(), listener);
        }
    }

    bool IsAnswered() {
        WithinLoop([this] {
            while (g_main_context_iteration(loop_.get(), false)) {}
        });
        return isAnswered_ || g_dbus_connection_is_closed(bus_.get());
    }
    void TryClose() {
        WithinLoop([this] { Call(path_.c_str(), RequestInterface, "Close", nullptr, OnCloseReturned); });
    }

    // Empty if the user chose nothing.
    std::string Path() const {
        if (problem_) throw NoDialogError(problem_->message);
        if (!chosen_) return "";
        const char* uri = nullptr;
        Variant uris(g_variant_lookup_value(chosen_.get(), "uris", G_VARIANT_TYPE_STRING_ARRAY));
        if (uris && g_variant_n_children(uris.get()) > 0) g_variant_get_child(uris.get(), 0, "&s", &uri);
        std::unique_ptr<char, Freer<g_free>> path(uri ? g_filename_from_uri(uri, nullptr, nullptr) : nullptr);
        if (!path) throw Error("The dialog gave no file");
        return path.get();
    }

private:
    template <class Work> void WithinLoop(Work work) {
        g_main_context_push_thread_default(loop_.get());
        work();
        g_main_context_pop_thread_default(loop_.get());
    }
    void Call(const char* object, const char* interface, const char* method, GVariant* arguments,
        GAsyncReadyCallback onReturn) {
        g_dbus_connection_call(bus_.get(), PortalService, object, interface, method, arguments, nullptr,
            G_DBUS_CALL_FLAGS_NONE, -1, nullptr, onReturn, this);
    }
    unsigned Listen(const char* sender, const char* interface, const char* signal, const char* path,
        const char* firstArgument, GDBusSignalCallback onSignal) {
        return g_dbus_connection_signal_subscribe(
            bus_.get(), sender, interface, signal, path, firstArgument, G_DBUS_SIGNAL_FLAGS_NONE, onSignal, this, nullptr);
    }

    static void OnOpenReturned(GObject* bus, GAsyncResult* result, void* data) {
        auto& dialog = *static_cast<Dialog*>(data);
        GError* problem = nullptr;
        Variant path(g_dbus_connection_call_finish(G_DBUS_CONNECTION(bus), result, &problem));
        dialog.problem_.reset(problem);
        dialog.isAnswered_ |= !path;
    }
    static void OnCloseReturned(GObject* bus, GAsyncResult* result, void* data) {
        Variant done(g_dbus_connection_call_finish(G_DBUS_CONNECTION(bus), result, nullptr));
        static_cast<Dialog*>(data)->isAnswered_ |= bool(done);
    }
    static void OnAnswer(
        GDBusConnection*, const char*, const char*, const char*, const char*, GVariant* answer, void* data) {
        auto& dialog = *static_cast<Dialog*>(data);
        uint32_t outcome = 0;  // 0 if the user chose something
        GVariant* chosen = nullptr;
        g_variant_get(answer, "(u@a{sv})", &outcome, &chosen);
        dialog.chosen_.reset(chosen);
        if (outcome != 0) dialog.chosen_ = nullptr;
        dialog.isAnswered_ = true;
    }
    // When the desktop's service ends, its dialogs are gone.
    static void OnOwnerChanged(
        GDBusConnection*, const char*, const char*, const char*, const char*, GVariant* change, void* data) {
        const char* owner = nullptr;
        g_variant_get_child(change, 2, "&s", &owner);
        if (!*owner) static_cast<Dialog*>(data)->isAnswered_ = true;
    }

    Loop loop_{g_main_context_new()};
    Bus bus_;
    std::string path_;  // the request's object path on the bus
    unsigned answerListener_ = 0, ownerListener_ = 0;
    Variant chosen_;
    Problem problem_;
    bool isAnswered_ = false;
};

// Repeats the request, since the desktop refuses to close a dialog until it is shown.
Task<> Close(std::shared_ptr<Dialog> dialog) {
    for (; !dialog->IsAnswered(); co_await Frame::Delay(0.1)) dialog->TryClose();
}

class DesktopPicker final : public FilePicker {
public:
    bool IsBusy() const override { return isBusy_; }
    Task<std::string> PickFile(CancellationToken token) override { return Ask("OpenFile", MakeOptions(), token); }
    Task<std::string> PickPicture(CancellationToken token) override {
        Options options = MakeOptions();
        // The kinds that Draw::ReadPhoto reads.
        Add(options, "filters",
            g_variant_new_parsed("[('PNG, JPEG, WebP, GIF, BMP, TIFF', [(uint32 1, 'image/png'), (1, 'image/jpeg'), "
                                 "(1, 'image/webp'), (1, 'image/gif'), (1, 'image/bmp'), (1, 'image/tiff')])]"));
        return Ask("OpenFile", std::move(options), token);
    }
    Task<bool> SaveCopy(std::string path, CancellationToken token) override {
        Options options = MakeOptions();
        Add(options, "current_name", g_variant_new_string(std::filesystem::path(path).filename().c_str()));
        // Otherwise some dialogs start in a folder that only root may write to.
        Add(options, "current_folder", g_variant_new_bytestring(g_get_home_dir()));
        std::string target = co_await Ask("SaveFile", std::move(options), token);
        if (target.empty()) co_return false;
        co_await RunOnWorker([path, target] { Export(path, target); });
        co_return true;
    }

private:
    static Options MakeOptions() { return Options(g_variant_builder_new(G_VARIANT_TYPE_VARDICT)); }
    static void Add(const Options& options, const char* name, GVariant* value) {
        g_variant_builder_add(options.get(), "{sv}", name, value);
    }
    Task<std::string> Ask(const char* method, Options options, CancellationToken token) {
        struct Busy {
            bool& flag;
            explicit Busy(bool& isBusy) : flag(isBusy) { flag = true; }
            ~Busy() { flag = false; }
        } busy(isBusy_);
        struct Open {
            std::shared_ptr<Dialog> dialog;
            ~Open() { Spawn(Close(dialog)); }
        } open{std::make_shared<Dialog>(method, options)};
        co_await Frame::Until([dialog = open.dialog] { return dialog->IsAnswered(); }, token);
        co_return open.dialog->Path();
    }
    bool isBusy_ = false;
};

Handle<FilePicker>& CurrentPicker() {
    [[clang::no_destroy]] static Handle<FilePicker> picker = New<DesktopPicker>();
    return picker;
}

}  // namespace

FilePicker& FilePicker::Current() { return *CurrentPicker(); }
void FilePicker::Replace(Handle<FilePicker> picker) { CurrentPicker() = std::move(picker); }

}  // namespace Vantrel::Files
